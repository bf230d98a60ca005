import { placeList } from "../../kit/place-menu";

export interface OpenList {
  trigger: HTMLElement;
  /** The popover around the list, which is placed here. */
  sheet: HTMLElement;
  /** The options, which scroll inside the popover. */
  list: HTMLElement;
  /** Whether the list is as tall as the window, wherever its trigger is. */
  isTall: boolean;
}

/** The least width of a list in pixels. A trigger with a short word may be narrower than its list. */
const MIN_WIDTH = 200;

/**
 * Keeps an open list beside its trigger while the page scrolls and the window changes. Returns a function that stops
 * that.
 */
export function keepBeside({ trigger, sheet, list, isTall }: OpenList): () => void {
  const place = () => {
    const control = trigger.getBoundingClientRect();
    // The part of the window that a phone's keyboard leaves visible.
    const view = { width: window.innerWidth, height: window.visualViewport?.height ?? window.innerHeight };
    if (!isTall && (control.bottom < 0 || control.top > view.height)) return sheet.hidePopover();
    const width = Math.max(control.width, MIN_WIDTH);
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
