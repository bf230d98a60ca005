import { closestTo } from "../../kit/closest-to";
import { EDGE, isSwipeBack, type Point } from "./swipe";

/**
 * A swipe from the left edge goes back. It acts only once the finger is lifted and doesn't block any touch, so
 * scrolling and the phone's own Back gesture still work. If that gesture has already changed the page, nothing more
 * happens.
 */
export function edgeSwipe(): void {
  keepSidewaysSwipes();
  let start: (Point & { address: string }) | null = null;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => {
    start = null;
    clearTimeout(waiting);
  };
  const listen = { passive: true };
  window.addEventListener(
    "pointerdown",
    (event) => {
      cancel();
      if (!canStartSwipe(event)) return;
      start = { clientX: event.clientX, clientY: event.clientY, address: location.href };
    },
    listen,
  );
  window.addEventListener(
    "pointerup",
    (event) => {
      const begun = start;
      start = null;
      if (!begun || !isSwipeBack(begun, event) || history.length < 2) return;
      waiting = setTimeout(() => {
        if (location.href === begun.address) history.back();
      }, 150);
    },
    listen,
  );
  for (const name of ["pointercancel", "popstate", "hashchange", "blur"]) window.addEventListener(name, cancel, listen);
}

/**
 * Stops the browser from panning sideways, which a page never needs: once it pans, the page gets no more events from
 * the finger. Members who have zoomed in do need to pan.
 */
function keepSidewaysSwipes(): void {
  const view = window.visualViewport;
  const decide = () => {
    document.documentElement.style.touchAction = view && view.scale > 1 ? "" : "pan-y pinch-zoom";
  };
  decide();
  view?.addEventListener("resize", decide);
}

/** Elements on which a swipe means something else. */
const HANDLES_TOUCH =
  'input, textarea, select, button, a, [contenteditable="true"], [role="slider"], [data-hold-options]';

function canStartSwipe(event: PointerEvent): boolean {
  const { pointerType, isPrimary, clientX } = event;
  if (pointerType !== "touch" || !isPrimary || clientX < 0 || clientX > EDGE) return false;
  if (closestTo(event, HANDLES_TOUCH)) return false;
  const modals = document.querySelectorAll('dialog[open], [aria-modal="true"]');
  return !Array.from(modals).some((modal) => modal.getClientRects().length > 0);
}
