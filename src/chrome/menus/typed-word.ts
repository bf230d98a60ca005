/**
 * Finds an option by typing, as in the browser's own lists. Letters typed quickly make one word, which may contain
 * spaces. One letter pressed repeatedly moves from match to match.
 */
export interface TypedWord {
  word: string;
  /** When its last letter was typed. */
  at: number;
}

export const NOTHING_TYPED: TypedWord = { word: "", at: Number.NEGATIVE_INFINITY };

const PAUSE = 1000;

/** The word with this letter added. Null for a space that doesn't continue a word, and so means a press. */
export function typeOn({ word, at }: TypedWord, letter: string, now: number): TypedWord | null {
  const longer = now - at < PAUSE ? word + letter : letter;
  return longer === " " ? null : { word: longer, at: now };
}

/** The next label that begins with the word, counted from the one at `from`, or -1. */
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
