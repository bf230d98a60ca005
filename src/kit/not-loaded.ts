import { elementOf, html } from "./html";

/** Shown in place of what couldn't be loaded: the reason, and a button to try again. */
export function notLoaded(reason: string, retry: () => void, label = "Try again"): HTMLElement {
  const place = elementOf(
    html`<div class="empty-state" role="alert">
      <p>${reason}</p>
      <button type="button" class="button quiet">${label}</button>
    </div>`,
  );
  place.querySelector("button")?.addEventListener("click", () => {
    place.remove();
    retry();
  });
  return place;
}
