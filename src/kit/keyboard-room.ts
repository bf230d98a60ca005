import { closestTo } from "./closest-to";

/** Where one message follows the other, a press on `send` leaves a phone's keyboard open for the next. */
export function keepKeyboard(place: HTMLElement, send: string): void {
  place.addEventListener("mousedown", (event) => {
    if (closestTo(event, send)) event.preventDefault();
  });
}

/**
 * The room that a phone's keyboard leaves is `--view-height` in the style sheets. Most phones make the window smaller,
 * and that follows by itself. An iPhone lays the keyboard over the page, and pushes that up to show the field.
 */
export function keyboardRoom(): void {
  const view = window.visualViewport;
  const page = document.documentElement;
  view?.addEventListener("resize", () => {
    // Zooming in shrinks the view as well, but the page must not follow.
    if (view.scale > 1.01) return;
    const height = Math.round(view.height);
    if (height < page.clientHeight) page.style.setProperty("--view-height", `${height}px`);
    else page.style.removeProperty("--view-height");
    // A page that scrolls stays where its member, or the browser, has scrolled it.
    if (page.scrollHeight > page.clientHeight && !document.querySelector("dialog:modal")) return;
    // What follows `--view-height` has just shrunk, and may hide the field.
    const field = document.activeElement?.closest("input, textarea");
    field?.scrollIntoView({ block: "nearest" });
    const place = field?.getBoundingClientRect();
    // Takes back the push, unless the field can't be seen without it, as on a short page.
    if (!place || place.bottom <= height || place.top < height / 2) window.scrollBy(0, -view.offsetTop);
  });
}
