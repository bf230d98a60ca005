import { closestTo } from "./closest-to";

/** The longest time between the two taps of one who taps twice. */
const SECOND_TAP = 400;

/**
 * For lists whose rows leave at a press: the next row moves into the place of the last one, where a key that is still
 * held, or the second of two taps, would take it along. Tells whether the press that is being heard is one of its own.
 */
export function singlePresses(list: HTMLElement): () => boolean {
  let last = Number.NEGATIVE_INFINITY;
  // When it was pressed: a busy page hears the second tap late.
  let pressedAt = 0;
  list.addEventListener("click", ({ timeStamp }) => (pressedAt = timeStamp), { capture: true });
  oneEnterOneRow(list);
  return () => {
    if (pressedAt - last < SECOND_TAP) return false;
    last = pressedAt;
    return true;
  };
}

/** When rows last moved, on whichever screen: it may have been drawn anew meanwhile. */
let movedAt = Number.NEGATIVE_INFINITY;

/**
 * The same for rows that leave once the service has answered: only then does the next one lie under the finger, however
 * long after the press. Tells whether a press on it was begun by somebody who could see it there.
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
 * The same for a place where some controls take away the row that they stand in: one press takes one, and none that comes
 * up in its place. Answers what runs the work of any press there.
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
 * The second of two taps on a dialog that closes at the first would land on whatever lies beneath it. So would an impatient
 * one, where the service had to answer first: nobody has seen yet what is there.
 */
export function ignoreSecondTap(first: MouseEvent): void {
  const closedAt = performance.now();
  const done = new AbortController();
  const heard = (event: MouseEvent) => {
    const isSecond = !isByKeyboard(event) && isNear(event, first) && event.timeStamp - closedAt < SECOND_TAP;
    if (!isSecond) return done.abort();
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener("click", heard, { capture: true, signal: done.signal });
  // A busy page hears the second tap late.
  setTimeout(() => done.abort(), 3 * SECOND_TAP);
}

/**
 * Whoever taps a slow phone again means what they have tapped before. What has come up in its place, such as a menu's
 * button below the cross of a tool, is left alone until it can have been seen.
 */
export function impatientTaps(): void {
  const controls = "a, button, label, summary, [role=option]";
  let first: MouseEvent | null = null;
  let pressed: Element | null = null;
  let heardAt = 0;
  const isMeant = (event: MouseEvent) => {
    if (!first || !pressed || !isNear(event, first) || event.timeStamp - heardAt >= SECOND_TAP) return true;
    const below = document.elementFromPoint(first.clientX, first.clientY)?.closest(controls);
    // The next step has its "Next" at the same place.
    return below === pressed || (below ? nameOf(below) === nameOf(pressed) : false);
  };
  const hear = (event: PointerEvent) => {
    if (event.pointerType !== "touch") return;
    if (isMeant(event)) {
      first = event;
      pressed = closestTo(event, controls);
    } else {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
    heardAt = performance.now();
  };
  window.addEventListener("click", hear, { capture: true });
}

const nameOf = (control: Element): string => control.ariaLabel ?? control.textContent.trim();

const isNear = (one: MouseEvent, other: MouseEvent): boolean =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY) < FINGER;

const FINGER = 30;

/** Who works by keyboard goes on beside the row that has left. On a phone a field in focus would open its keyboard. */
export const isByKeyboard = ({ detail }: MouseEvent): boolean => detail === 0;
