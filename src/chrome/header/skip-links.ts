import "./skip-links.css";
import { elementOf, html } from "../../kit/html";

/** Lets keyboard users skip the header or a long page. Each button is visible only while it has the focus. */
export function skipLinks(): void {
  if (!document.querySelector(".official-brand")) return;
  const links = elementOf(html`<div class="skip-links">
    <button type="button" data-skip="h1">Skip to content</button>
    <button type="button" data-skip=".bottom-nav a, .sor-web-links a">Skip to navigation</button>
  </div>`);
  links.addEventListener("click", ({ target }) => {
    if (!(target instanceof HTMLElement && target.dataset.skip)) return;
    const places = document.querySelectorAll<HTMLElement>(target.dataset.skip);
    const goal = Array.from(places).find((place) => place.getClientRects().length > 0);
    if (!goal) return;
    if (!goal.matches("a")) goal.tabIndex = -1;
    goal.focus();
  });
  document.body.prepend(links);
}
