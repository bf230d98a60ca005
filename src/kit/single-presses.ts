import { closestTo } from "./closest-to";

/** The longest time between the two taps of a double tap, in milliseconds. */
const SECOND_TAP = 400;

/** When rows last moved. It is one time for all screens, since a redraw replaces their elements. */
let movedAt = Number.NEGATIVE_INFINITY;

/**
 * Whether a press was meant for the row that it hit. When a row leaves, the next one moves into its place, and the
 * second tap of a double tap would take that one along.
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
 * Both of these for a place where the controls that match `taking` remove their own row. Every press there does its
 * work through the function that this returns.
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
 * Drops the second tap of a double tap where something else has come up under the finger since the first, such as a
 * menu's button below the cross of a tool: nobody can mean what they haven't seen.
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
  // Not every browser tells a click's own pointer type.
  window.addEventListener("pointerdown", ({ pointerType }) => (isFinger = pointerType === "touch"), listen);
  window.addEventListener("click", hear, { capture: true });
  // A dialog may wait for the service, and close long after it was told to.
  window.addEventListener("close", () => (since = performance.now()), listen);
}

const FINGER = 30;
const PRESSED = "a, button, label, summary, [role=option], dialog[aria-label]";

/**
 * The words of the control at that place, or of the dialog around it. Its element wouldn't tell: a redraw may have
 * replaced it.
 */
function wordsAt({ clientX, clientY }: MouseEvent): string {
  const control = document.elementFromPoint(clientX, clientY)?.closest(PRESSED);
  return control?.ariaLabel ?? control?.textContent.trim() ?? "";
}

/** Who works by keyboard goes on beside the row that has left. On a phone a field in focus would open its keyboard. */
export const isByKeyboard = ({ detail }: MouseEvent): boolean => detail === 0;
