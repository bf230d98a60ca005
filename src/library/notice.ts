import { showInstead } from "../kit/card-list";
import { elementOf, html } from "../kit/html";
import { notLoaded } from "../kit/not-loaded";

/** Shows a message in place of the cards. With `retry`, the member can try again. */
export function showNotice(target: Element, text: string, retry?: () => void): void {
  const box = retry
    ? notLoaded(text, retry)
    : elementOf(html`<div class="empty-state" role="status"><p>${text}</p></div>`);
  box.classList.add("library-live-state");
  showInstead(target, box);
}
