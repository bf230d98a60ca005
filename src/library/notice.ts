import { showInstead } from "../kit/card-list";
import { elementOf, html } from "../kit/html";
import { notLoaded } from "../kit/not-loaded";

/** Says in the place of the cards what is the matter, and lets the member try again. */
export function notice(target: Element, text: string, retry?: () => void): void {
  const box = retry
    ? notLoaded(text, retry)
    : elementOf(html`<div class="empty-state" role="status"><p>${text}</p></div>`);
  box.classList.add("library-live-state");
  showInstead(target, box);
}
