/**
 * Finding an option by typing, as in the browser's own lists: letters typed quickly make one word, a blank is part of
 * it, and one letter pressed again and again goes from match to match.
 */
export interface Typed {
  word: string;
  /** When its last letter came. */
  at: number;
}

export const NOTHING_TYPED: Typed = { word: "", at: Number.NEGATIVE_INFINITY };

const PAUSE = 1000;

/** The word with this letter, or null for a blank that begins none and so means a press. */
export function typeOn({ word, at }: Typed, letter: string, now: number): Typed | null {
  const longer = now - at < PAUSE ? word + letter : letter;
  return longer === " " ? null : { word: longer, at: now };
}

/** The next label that begins with the word, counted from the one at `from`; -1 when none does. */
export function findLabel(labels: readonly string[], word: string, from: number): number {
  const wanted = plain(word);
  const isOneLetter = wanted === wanted.charAt(0).repeat(wanted.length);
  const start = from + (isOneLetter ? 1 : 0);
  const order = labels.map((_, step) => (start + step + labels.length) % labels.length);
  return order.find((at) => plain(labels[at] ?? "").startsWith(isOneLetter ? wanted.charAt(0) : wanted)) ?? -1;
}

/** Whether a word of the label begins like this. */
export const holdsWord = (label: string, word: string): boolean =>
  ` ${plain(label)}`.includes(` ${plain(word.trim())}`);

/** Members type "Aland" and "Cote" for "Åland" and "Côte". */
const plain = (text: string): string => text.normalize("NFD").replace(/\p{M}/gu, "").toLocaleLowerCase();
