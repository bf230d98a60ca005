/*
 * Draws the header with the back arrow, brand picture and title. The first character of `back`
 * decides how the arrow works: with a slash it is a button that carries the address in `data-go`,
 * otherwise a plain link that the browser follows.
 */
import { logoAddress } from "../../backend/frontend-config";
import { backArrow } from "../../kit/control-art";
import { html, type Markup } from "../../kit/html";

interface Head {
  /** Where the arrow leads: an address of this page, or another page's. */
  back: string;
  /**
   * If this is left out, no element is drawn for it; the same holds for `sub`.
   */
  eyebrow?: string;
  title: string;
  sub?: string;
  actions?: Markup;
}

/** The top of every screen. */
export const head = ({ back, eyebrow, title, sub, actions }: Head): Markup =>
  html`<header class="tx-head">
    <div>
      ${
        back.startsWith("/")
          ? html`<button type="button" class="btn icon-button" data-go="${back}" data-testid="texting-back"
            aria-label="Back">${backArrow()}</button>`
          : html`<a class="btn icon-button" href="${back}" data-testid="texting-back" aria-label="Back">
            ${backArrow()}
          </a>`
      }
      <img class="tx-brand" src="${logoAddress()}" alt="REROZORA">
      ${actions}
    </div>
    ${eyebrow && html`<small class="eyebrow">${eyebrow}</small>`}
    <h1 tabindex="-1" data-testid="texting-title">${title}</h1>
    ${sub && html`<p class="muted">${sub}</p>`}
  </header>`;
