import { placeList } from "../../kit/place-menu";

export interface OpenList {
  trigger: HTMLElement;
  /** Lies above the page and is placed here. */
  sheet: HTMLElement;
  /** Scrolls inside the sheet. */
  list: HTMLElement;
  /** As high as the window, and so wherever its trigger is. */
  isTall: boolean;
}

/** Where a short word is chosen from longer ones, the list is wider than its trigger: as many pixels at least. */
const LEAST = 200;

/**
 * Keeps an open list beside its trigger while the page scrolls and the window changes. Returns a function that stops
 * that.
 */
export function keepBeside({ trigger, sheet, list, isTall }: OpenList): () => void {
  const place = () => {
    const control = trigger.getBoundingClientRect();
    // Without what a phone's keyboard covers.
    const view = { width: window.innerWidth, height: window.visualViewport?.height ?? window.innerHeight };
    if (!isTall && (control.bottom < 0 || control.top > view.height)) return sheet.hidePopover();
    const width = Math.max(control.width, LEAST);
    sheet.style.inlineSize = `${width}px`;
    sheet.style.insetInlineStart = `${Math.min(control.left, view.width - width - 8)}px`;
    const length = sheet.offsetHeight - list.clientHeight + list.scrollHeight;
    const { top, height } = isTall ? { top: 8, height: view.height - 16 } : placeList(control, length, view);
    sheet.style.insetBlockStart = `${top}px`;
    sheet.style.maxBlockSize = `${height}px`;
  };
  const follow = ({ target }: Event) => {
    if (target !== list) place();
  };
  const stop = new AbortController();
  const { signal } = stop;
  window.addEventListener("scroll", follow, { capture: true, passive: true, signal });
  window.addEventListener("resize", follow, { signal });
  window.visualViewport?.addEventListener("resize", follow, { signal });
  place();
  return () => stop.abort();
}
