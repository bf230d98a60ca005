import "./header.css";
import { logoAddress } from "../../backend/frontend-config";
import { pageAddress } from "../../kit/address";
import { elementOf, html } from "../../kit/html";

/**
 * The header that every page shares: the logo, and the page's own global buttons beside it. What else the page's brand
 * block held as buttons moves into a row right below.
 */
export function brandHeader(): void {
  const app = document.querySelector("main.app");
  if (!app) return;
  const header = elementOf(html`<header class="official-brand">
    <a class="official-brand-link" href="${pageAddress("home")}" aria-label="ZeduzuruRizi home"><img
      class="official-brand-image" src="${logoAddress()}" width="112" height="112" alt="ZeduzuruRizi official logo"></a>
  </header>`);
  const pageBrand = app.querySelector(".brand, .profile-brand, .rps-brand, .fav-brand");
  const buttons = Array.from(pageBrand?.querySelectorAll("button") ?? []);
  if (pageBrand) pageBrand.replaceWith(header);
  else app.prepend(header);

  if (buttons.length > 0) brandTools(header).append(...buttons.filter(isGlobal));
  const pageActions = buttons.filter((button) => !isGlobal(button));
  if (pageActions.length === 0) return;
  const row = elementOf(html`<div class="shell-page-actions"></div>`);
  row.append(...pageActions);
  header.after(row);
}

/** The row of buttons beside the logo. */
export function brandTools(header: Element): Element {
  const known = header.querySelector(".brand-tools");
  if (known) return known;
  const tools = elementOf(html`<div class="brand-tools"></div>`);
  header.append(tools);
  return tools;
}

/** What opens the options dropdown, on any page. */
export const OPTIONS_TRIGGERS =
  '[data-action="menu"], #rp-options, #detail-menu, #fav-options, #rp-detail-options, .app-options-trigger';

const GLOBAL_BUTTONS = `${OPTIONS_TRIGGERS}, [data-action="notifications"], #focus-search`;

function isGlobal(button: HTMLButtonElement): boolean {
  const label = button.getAttribute("aria-label") ?? button.textContent?.trim() ?? "";
  return button.matches(GLOBAL_BUTTONS) || /^(notifications|search|open options|open settings)/i.test(label);
}
