import { closestTo } from "./closest-to";

/** The longest time between the two taps of one who taps twice. */
const SECOND_TAP = 400;

/** When rows last moved, on whichever screen: it may have been drawn anew meanwhile. */
let movedAt = Number.NEGATIVE_INFINITY;

/**
 * For rows that leave at a press, or once the service has answered it: the next one moves into the place of the last,
 * where the second of two taps would take it along. Tells whether a press was begun by somebody who could see it there.
 */
export const isMeantForRow = ({ timeStamp }: Event): boolean => timeStamp >= movedAt + SECOND_TAP;

export function rowsHaveMoved(): void {
  movedAt = performance.now();
}

/** An Enter that is still held presses none of the controls that take a row away. */
export function oneEnterOneRow(place: HTMLElement, controls = "*"): void {
  place.addEventListener("keydown", (event) => {
    if (event.repeat && event.key === "Enter" && closestTo(event, controls)) event.preventDefault();
  });
}

/**
 * The same for a place where some controls take away the row that they stand in: one press takes one, and none that
 * comes up in its place. Returns what runs the work of any press there.
 */
export function pressesIn(
  place: HTMLElement,
  taking: string,
): (event: Event, control: Element, work: () => unknown) => Promise<void> {
  oneEnterOneRow(place, taking);
  return async (event, control, work) => {
    const takes = control.matches(taking);
    if (takes && !isMeantForRow(event)) return;
    await work();
    if (takes) rowsHaveMoved();
  };
}

/**
 * Whoever taps twice, out of habit or because a phone is slow, means what they have seen. What has come up at that
 * place meanwhile, such as a menu's button below the cross of a tool, hears the next tap, once it can have been seen.
 */
export function impatientTaps(): void {
  let first: MouseEvent | null = null;
  let seen = "";
  let since = 0;
  let isFinger = false;
  const isSecond = (event: MouseEvent, { clientX, clientY }: MouseEvent): boolean =>
    // A mouse says by itself which click is part of a double one.
    (isFinger || event.detail > 1) &&
    event.timeStamp < since + SECOND_TAP &&
    Math.hypot(event.clientX - clientX, event.clientY - clientY) < FINGER;
  const hear = (event: MouseEvent) => {
    if (isByKeyboard(event)) return;
    // The next step has its "Next" at the same place.
    if (first && isSecond(event, first) && wordsAt(first) !== seen) {
      event.preventDefault();
      event.stopImmediatePropagation();
      return;
    }
    first = event;
    seen = wordsAt(event);
    since = performance.now();
  };
  const listen = { capture: true, passive: true };
  // Not every browser says it of the click.
  window.addEventListener("pointerdown", ({ pointerType }) => (isFinger = pointerType === "touch"), listen);
  window.addEventListener("click", hear, { capture: true });
  // A dialog may wait for the service, and close long after it was told to.
  window.addEventListener("close", () => (since = performance.now()), listen);
}

const FINGER = 30;
const PRESSED = "a, button, label, summary, [role=option], dialog[aria-label]";

/** What the control there says, or the dialog around that place. Drawn anew, it is another element. */
function wordsAt({ clientX, clientY }: MouseEvent): string {
  const control = document.elementFromPoint(clientX, clientY)?.closest(PRESSED);
  return control?.ariaLabel ?? control?.textContent.trim() ?? "";
}

/** Who works by keyboard goes on beside the row that has left. On a phone a field in focus would open its keyboard. */
export const isByKeyboard = ({ detail }: MouseEvent): boolean => detail === 0;
