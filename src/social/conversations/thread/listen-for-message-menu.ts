import { listenForMenu } from "../../../chat-ui/open-menu";
import { closestTo } from "../../../kit/closest-to";

/**
 * Opens a message's menu by click, long press, right click or key. Tab reaches the newest message, and the arrow keys
 * lead to the others.
 */
export function listenForMessageMenu(
  place: HTMLElement,
  open: (id: string | undefined) => void,
  signal: AbortSignal,
): void {
  listenForMenu(place, open, signal);
  place.addEventListener("click", (event) => {
    if (closestTo(event, "button") || getSelection()?.isCollapsed === false) return;
    open(closestTo(event, "[data-mid]")?.dataset.mid);
  });
  place.addEventListener("keydown", (event) => {
    const { key, target } = event;
    if (!(target instanceof HTMLElement) || !target.matches(".bubble")) return;
    const bubbles = [...place.querySelectorAll<HTMLElement>(".bubble")];
    const next = STEPS[key]?.(bubbles.indexOf(target), bubbles.length - 1);
    if (next === undefined && key !== "Enter") return;
    // Otherwise the same key press would also act on the element that gets the focus.
    event.preventDefault();
    if (next === undefined) open(target.dataset.mid);
    else bubbles[next]?.focus();
  });
}

const STEPS: Readonly<Record<string, (at: number, last: number) => number>> = {
  ArrowUp: (at) => at - 1,
  ArrowDown: (at) => at + 1,
  Home: () => 0,
  End: (_at, last) => last,
};
