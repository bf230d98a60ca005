import { closestTo } from "./closest-to";

/** The longest time between the two taps of a double tap, in milliseconds. */
const SECOND_TAP = 400;

/** When a row was last removed, on any screen. Elements can't keep this time, since a redraw replaces them. */
let movedAt = Number.NEGATIVE_INFINITY;

/**
 * Whether a press was meant for the row that it hit. When a row is removed, the next one moves into its place, and the
 * second tap of a double tap would remove that one, too.
 */
export const isMeantForRow = ({ timeStamp }: Event): boolean => timeStamp >= movedAt + SECOND_TAP;

export function rowsHaveMoved(): void {
  movedAt = performance.now();
}

/** Ignores Enter while it is held on a control that removes a row. Otherwise it would remove one row after another. */
export function ignoreHeldEnter(place: HTMLElement, controls = "*"): void {
  place.addEventListener("keydown", (event) => {
    if (event.repeat && event.key === "Enter" && closestTo(event, controls)) event.preventDefault();
  });
}

/**
 * Combines `isMeantForRow` and `ignoreHeldEnter` for a place where the controls that match `removing` remove their own
 * row. Pass each press in that place to the function that this returns.
 */
export function guardRowRemoval(
  place: HTMLElement,
  removing: string,
): (event: Event, control: Element, work: () => unknown) => Promise<void> {
  ignoreHeldEnter(place, removing);
  return async (event, control, work) => {
    const isRemoving = control.matches(removing);
    if (isRemoving && !isMeantForRow(event)) return;
    await work();
    if (isRemoving) rowsHaveMoved();
  };
}

/**
 * Ignores the second tap of a double tap when a different control has appeared under the finger. For example, a double
 * tap on a dialog's Close would also press the menu button below it.
 */
export function ignoreSecondTaps(): void {
  let first: MouseEvent | null = null;
  let seen = "";
  let since = 0;
  let isFinger = false;
  const isSecond = (event: MouseEvent, { clientX, clientY }: MouseEvent): boolean =>
    // With a mouse, `detail` tells whether a click is the second of a double click.
    (isFinger || event.detail > 1) &&
    event.timeStamp < since + SECOND_TAP &&
    Math.hypot(event.clientX - clientX, event.clientY - clientY) < FINGER;
  const handleClick = (event: MouseEvent) => {
    if (isByKeyboard(event)) return;
    // A second press on the same words counts: members tap quickly through steps that each have a "Next".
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
  // Some browsers don't report the pointer type of a click.
  window.addEventListener("pointerdown", ({ pointerType }) => (isFinger = pointerType === "touch"), listen);
  window.addEventListener("click", handleClick, { capture: true });
  // A dialog may close long after the tap, once the service has answered. The time for a second tap starts again then.
  window.addEventListener("close", () => (since = performance.now()), listen);
}

const FINGER = 30;
const PRESSED = "a, button, label, summary, [role=option], dialog[aria-label]";

/**
 * The words of the control at this point, or of the dialog around it. Elements can't be compared, since a redraw may
 * have replaced them.
 */
function wordsAt({ clientX, clientY }: MouseEvent): string {
  const control = document.elementFromPoint(clientX, clientY)?.closest(PRESSED);
  return control?.ariaLabel ?? control?.textContent.trim() ?? "";
}

/** Whether a key caused the click. Callers then move the focus on; after a tap, that would open a phone's keyboard. */
export const isByKeyboard = ({ detail }: MouseEvent): boolean => detail === 0;
