import { closestTo } from "../../kit/closest-to";
import { EDGE, isSwipeBack, type Point } from "./swipe";

/**
 * A swipe from the left edge goes back once. It acts after the finger is lifted and never holds a touch up, so
 * scrolling and the phone's own gesture work as before; when that one has moved the page already, nothing more happens.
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
      if (!mayBegin(event)) return;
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
 * A page never scrolls sideways, but a browser that could pan that way takes the finger and tells nothing more of it.
 * Zoomed in, the member needs to pan.
 */
function keepSidewaysSwipes(): void {
  const view = window.visualViewport;
  const decide = () => {
    document.documentElement.style.touchAction = view && view.scale > 1 ? "" : "pan-y pinch-zoom";
  };
  decide();
  view?.addEventListener("resize", decide);
}

/** Where a finger means something else. */
const HANDLES_TOUCH =
  'input, textarea, select, button, a, [contenteditable="true"], [role="slider"], [data-hold-options]';

function mayBegin(event: PointerEvent): boolean {
  const { pointerType, isPrimary, clientX } = event;
  if (pointerType !== "touch" || !isPrimary || clientX < 0 || clientX > EDGE) return false;
  if (closestTo(event, HANDLES_TOUCH)) return false;
  const modals = document.querySelectorAll('dialog[open], [aria-modal="true"]');
  return !Array.from(modals).some((modal) => modal.getClientRects().length > 0);
}
