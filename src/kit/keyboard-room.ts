import { closestTo } from "./closest-to";

/** For chats: a press on the `send` button leaves a phone's keyboard open for the next message. */
export function keepKeyboard(place: HTMLElement, send: string): void {
  place.addEventListener("mousedown", (event) => {
    if (closestTo(event, send)) event.preventDefault();
  });
}

/**
 * Keeps `--view-height` in the style sheets at the height that a phone's keyboard leaves free. On most phones the
 * window gets smaller, and the height follows by itself. An iPhone lays the keyboard over the page instead, and pushes
 * the page up to show the field.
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
    // A page that scrolls stays where the member or the browser has scrolled it.
    if (page.scrollHeight > page.clientHeight && !document.querySelector("dialog:modal")) return;
    // Whatever is as tall as `--view-height` has just shrunk, and may hide the field.
    const field = document.activeElement?.closest("input, textarea");
    field?.scrollIntoView({ block: "nearest" });
    const place = field?.getBoundingClientRect();
    // Undoes the iPhone's push, unless the field would be hidden without it, as on a short page. Scrolling rounds to
    // whole pixels, so a field in view may end a fraction below.
    if (!place || Math.floor(place.bottom) <= height || place.top < height / 2) window.scrollBy(0, -view.offsetTop);
  });
}
