import "./header.css";
import { logoAddress } from "../../backend/frontend-config";
import { elementOf, html } from "../../kit/html";
import { whenRevealed } from "../../kit/revealed";

/**
 * The header is part of each page's markup. This adds what only a script can do: the logo of another installation, and
 * the options menu in place of the link to the settings. With `?search=1`, the page's search field gets the focus.
 */
export function brandHeader(): void {
  const header = document.querySelector(".official-brand");
  if (!header) return;
  const logo = header.querySelector<HTMLImageElement>(".official-brand-image");
  if (logo && logo.src !== logoAddress()) logo.src = logoAddress();

  const menuLink = header.querySelector('a[data-action="menu"]');
  const trigger = elementOf(html`<button type="button" class="app-header-action" data-action="menu"></button>`);
  trigger.append(...(menuLink?.childNodes ?? []));
  menuLink?.replaceWith(trigger);

  if (new URLSearchParams(location.search).get("search") !== "1") return;
  whenRevealed(() => document.querySelector<HTMLInputElement>('input[type="search"]')?.focus());
}

/** The controls that open the options menu, on all pages. */
export const OPTIONS_TRIGGERS =
  '[data-action="menu"], #rp-options, #detail-menu, #fav-options, #rp-detail-options, .app-options-trigger';
