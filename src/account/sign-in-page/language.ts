/*
 * Draws the language button with its menu and makes the menu open and close. English is the only
 * entry, so choosing it just closes the menu. Whether it is open is kept in the menu's `hidden`
 * attribute alone, and `show` keeps `aria-expanded` in step.
 */
import { html, type Markup } from "../../kit/html";
import { lineIcon } from "../look/line-icons";

export const languageControl = (): Markup => html`
  <div class="auth-language">
    <button type="button" id="auth-language" class="button quiet" aria-label="Choose language" aria-haspopup="menu"
      aria-expanded="false" aria-controls="auth-languages">${lineIcon("globe")}EN${lineIcon("chevron")}</button>
    <div id="auth-languages" hidden>
      <div role="menu" aria-label="Language"><button type="button" role="menuitem">English · EN</button></div>
      <small>More languages coming soon</small>
    </div>
  </div>`;

export function openLanguages(root: HTMLElement): void {
  const bar = root.querySelector<HTMLElement>(".auth-top");
  const button = root.querySelector<HTMLButtonElement>("#auth-language");
  const menu = root.querySelector<HTMLElement>("#auth-languages");
  // Only the welcome view draws this bar; the form views stop here.
  if (!bar || !button || !menu) return;
  const show = (open: boolean) => {
    menu.hidden = !open;
    button.ariaExpanded = String(open);
  };
  const closeAndReturn = () => {
    show(false);
    // Hiding the focused entry would otherwise lose the keyboard's place.
    button.focus();
  };
  button.addEventListener("click", () => {
    show(menu.hasAttribute("hidden"));
    if (!menu.hidden) menu.querySelector("button")?.focus();
  });
  menu.querySelector("button")?.addEventListener("click", closeAndReturn);
  bar.addEventListener("keydown", ({ key }) => {
    if (key === "Escape" && !menu.hidden) closeAndReturn();
  });
  // The focus stays with whatever was clicked. Clicks within the bar are left out, or this would
  // close the menu that the button has just opened.
  document.addEventListener("click", ({ target }) => {
    if (target instanceof Node && !bar.contains(target)) show(false);
  });
}
