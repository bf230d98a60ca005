import { closestTo } from "./closest-to";

/** The longest time between the two taps of one who taps twice. */
const SECOND_TAP = 400;

/** When rows last moved, on whichever screen: it may have been drawn anew meanwhile. */
let movedAt = Number.NEGATIVE_INFINITY;

/**
 * Rows that leave once the service has answered: only then does the next one lie under the finger, however long after the
 * press. Tells whether a press on it was begun by somebody who could see it there.
 */
export const isMeantForRow = ({ timeStamp }: Event): boolean => timeStamp >= movedAt + SECOND_TAP;

export function rowsHaveMoved(): void {
  movedAt = performance.now();
}

/** An Enter that is still held presses none of the controls that take a row away. */
export function oneEnterOneRow(place: HTMLElement, controls: string): void {
  place.addEventListener("keydown", (event) => {
    if (event.repeat && event.key === "Enter" && closestTo(event, controls)) event.preventDefault();
  });
}
