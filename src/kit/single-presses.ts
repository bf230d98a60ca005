/** The longest time between the two taps of one who taps twice. */
const SECOND_TAP = 400;

/**
 * For lists whose rows leave at a press: the next row moves into the place of the last one, where a key that is still
 * held, or the second of two taps, would take it along. Tells whether a press is one of its own.
 */
export function singlePresses(list: HTMLElement): () => boolean {
  let last = Number.NEGATIVE_INFINITY;
  list.addEventListener("keydown", (event) => {
    if (event.repeat && event.key === "Enter") event.preventDefault();
  });
  return () => {
    const now = performance.now();
    if (now - last < SECOND_TAP) return false;
    last = now;
    return true;
  };
}

/** Who works by keyboard goes on beside the row that has left. On a phone a field in focus would open its keyboard. */
export const isByKeyboard = ({ detail }: MouseEvent): boolean => detail === 0;
