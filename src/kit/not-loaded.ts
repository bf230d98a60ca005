import { elementOf, html } from "./html";

/** Stands where something couldn't be loaded: why, and the way on. */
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
