import { html, type Markup } from "../../kit/html";
import type { IconKey } from "../icons/keys";
import { iconFile, iconPicture } from "../icons/picture";
import { selectedPage } from "./selected-page";

const TABS: readonly (readonly [label: string, page: string, icon: IconKey])[] = [
  ["Home", "home", "home"],
  ["Library", "library", "library"],
  ["Create", "create", "create"],
  ["My RPs", "rps", "my_rps"],
  ["Profile", "profile", "profile"],
];

/**
 * The five tabs, with the one for `page` selected. `root` leads to the app's root folder. The build writes them into
 * every page, so that they are there before any script has loaded.
 */
export function tabs(page: string, root: string): Markup {
  const selected = selectedPage(page);
  return html`${TABS.map(([label, to, icon]) => {
    const isSelected = to === selected;
    const picture = iconPicture(icon, `${root}assets/${iconFile(icon)}`);
    return html`<a class="${isSelected ? "selected" : ""}" href="${`${root}${to}.html`}" data-page="${to}.html"
        ${isSelected && html`aria-current="page"`}>
      <span class="${to === "create" ? "sor-nav-art create-orb" : "sor-nav-art"}">${picture}</span>
      <span>${label}</span>
    </a>`;
  })}`;
}
