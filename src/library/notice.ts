import { elementOf, html } from "../kit/html";
import "./action-button.css";
import { showInstead } from "../kit/card-list";

/** Says in the place of the cards what is the matter, and lets the member try again. */
export function notice(target: Element, text: string, retry?: () => void): void {
  const box = elementOf(
    html`<div class="library-live-state empty-state" role="status"><p>${text}</p>${
      retry && html`<button type="button" class="story-icon-action">Try again</button>`
    }</div>`,
  );
  if (retry) box.querySelector("button")?.addEventListener("click", retry);
  showInstead(target, box);
}
