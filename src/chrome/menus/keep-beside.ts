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

/** Keeps an open list beside its trigger while the page scrolls and the window changes. Answers how to stop that. */
export function keepBeside({ trigger, sheet, list, isTall }: OpenList): () => void {
  const place = () => {
    const control = trigger.getBoundingClientRect();
    // Without what a phone's keyboard covers.
    const view = { width: window.innerWidth, height: window.visualViewport?.height ?? window.innerHeight };
    if (!isTall && (control.bottom < 0 || control.top > view.height)) return sheet.hidePopover();
    const length = sheet.offsetHeight - list.clientHeight + list.scrollHeight;
    const { top, height } = isTall ? { top: 8, height: view.height - 16 } : placeList(control, length, view);
    sheet.style.insetBlockStart = `${top}px`;
    sheet.style.insetInlineStart = `${control.left}px`;
    sheet.style.inlineSize = `${control.width}px`;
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
