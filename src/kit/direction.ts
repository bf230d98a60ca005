/**
 * Text can hold signs that turn the direction of what follows. Here they end where the text ends, so that a member's
 * name or title never turns the words around it. `html` does this to every text that it shows.
 */
export function keptWithin(text: string): string {
  if (!TURNS.test(text)) return text;
  const toClose: string[] = [];
  let kept = "";
  for (const sign of text) {
    if (/[\u202a\u202b\u202d\u202e]/.test(sign)) toClose.push(END_OF_TURN);
    else if (/[\u2066-\u2068]/.test(sign)) toClose.push(END_OF_PLACE);
    else if (sign === END_OF_TURN || sign === END_OF_PLACE) {
      // One that closes nothing in here would close something around it.
      const opened = sign === END_OF_PLACE ? toClose.lastIndexOf(sign) : toClose.length - 1;
      if (toClose[opened] !== sign) continue;
      toClose.length = opened;
    }
    kept += sign;
  }
  return kept + toClose.reverse().join("");
}

/**
 * A member's words inside a sentence that is no markup (a question, a title), read in their own direction. In markup
 * `<bdi>` does the same.
 */
export const apart = (words: string): string =>
  RIGHT_TO_LEFT.test(words) || TURNS.test(words) ? `\u2068${keptWithin(words)}${END_OF_PLACE}` : words;

const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/;
const TURNS = /[\u202a-\u202e\u2066-\u2069]/;
const END_OF_TURN = "\u202c";
const END_OF_PLACE = "\u2069";
