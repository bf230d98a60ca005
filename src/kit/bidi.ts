/**
 * Closes the Unicode direction marks that a text leaves open, such as U+202E ("from right to left"). Otherwise a
 * member's name could reverse the words that follow it. `html` does this to every text that it shows.
 */
export function closeBidiMarks(text: string): string {
  if (!BIDI_MARKS.test(text)) return text;
  const toClose: string[] = [];
  let kept = "";
  for (const sign of text) {
    if (/[\u202a\u202b\u202d\u202e]/.test(sign)) toClose.push(POP_DIRECTIONAL_FORMATTING);
    else if (/[\u2066-\u2068]/.test(sign)) toClose.push(POP_DIRECTIONAL_ISOLATE);
    else if (sign === POP_DIRECTIONAL_FORMATTING || sign === POP_DIRECTIONAL_ISOLATE) {
      // A closing mark that closes nothing in this text would close one around it, so it is left out.
      const opened = sign === POP_DIRECTIONAL_ISOLATE ? toClose.lastIndexOf(sign) : toClose.length - 1;
      if (toClose[opened] !== sign) continue;
      toClose.length = opened;
    }
    kept += sign;
  }
  return kept + toClose.reverse().join("");
}

/**
 * For a member's words inside a sentence of plain text, such as a question: both keep their own reading direction. In
 * markup, use `<bdi>` instead.
 */
export const isolateBidi = (words: string): string =>
  RIGHT_TO_LEFT.test(words) || BIDI_MARKS.test(words)
    ? `\u2068${closeBidiMarks(words)}${POP_DIRECTIONAL_ISOLATE}`
    : words;

const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
const BIDI_MARKS = /[\u202a-\u202e\u2066-\u2069]/;
const POP_DIRECTIONAL_FORMATTING = "\u202c";
const POP_DIRECTIONAL_ISOLATE = "\u2069";
