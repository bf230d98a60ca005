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
    // A long page stands where its member has scrolled to, or the browser for them.
    if (page.scrollHeight > page.clientHeight && !document.querySelector("dialog:modal")) return;
    // What has become as small as the room may have lost its field from sight by that, and needs no push.
    const field = document.activeElement?.closest("input, textarea");
    field?.scrollIntoView({ block: "nearest" });
    const place = field?.getBoundingClientRect();
    // On a page that is short by itself, the push alone may show it.
    if (!place || place.bottom <= height || place.top < height / 2) window.scrollBy(0, -view.offsetTop);
  });
}
