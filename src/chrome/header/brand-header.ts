import "./header.css";
import { logoAddress } from "../../backend/frontend-config";
import { elementOf, html } from "../../kit/html";
import { whenRevealed } from "../../kit/revealed";

/**
 * The header comes with the page. What only a script can do is added here: the logo of another installation, and a menu
 * in the place of the way to the settings. `?search=1` puts the cursor into the page's own search field.
 */
export function brandHeader(): void {
  const header = document.querySelector(".official-brand");
  if (!header) return;
  const logo = header.querySelector<HTMLImageElement>(".official-brand-image");
  if (logo && logo.src !== logoAddress()) logo.src = logoAddress();

  const way = header.querySelector('a[data-action="menu"]');
  const trigger = elementOf(html`<button type="button" class="app-header-action" data-action="menu"></button>`);
  trigger.append(...(way?.childNodes ?? []));
  way?.replaceWith(trigger);

  if (new URLSearchParams(location.search).get("search") !== "1") return;
  whenRevealed(() => document.querySelector<HTMLInputElement>('input[type="search"]')?.focus());
}

/** What opens the options dropdown, on any page. */
export const OPTIONS_TRIGGERS =
  '[data-action="menu"], #rp-options, #detail-menu, #fav-options, #rp-detail-options, .app-options-trigger';
