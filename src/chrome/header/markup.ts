import { html, type Markup } from "../../kit/html";
import type { IconKey } from "../icons/keys";
import { iconFile, iconPicture } from "../icons/picture";

/**
 * The header that all pages share. The build writes it into their markup. Its tools are links, so that they work before
 * any script has loaded. `root` leads to the app's root folder, and `logo` is the path of the picture from there.
 */
export function headerMarkup(root: string, logo: string, search = "global-search.html?kind=all"): Markup {
  const tool = (name: string, label: string, icon: IconKey, page: string) => html`
    <a class="app-header-action" data-action="${name}" href="${root + page}" aria-label="${label}">
      ${iconPicture(icon, `${root}assets/${iconFile(icon)}`)}
    </a>`;
  return html`<header class="official-brand">
    <a class="official-brand-link" href="${`${root}home.html`}" aria-label="ZeduzuruRizi home">
      <img class="official-brand-image" src="${root + logo}" width="112" height="112" alt="ZeduzuruRizi official logo">
    </a>
    <div class="brand-tools">
      ${tool("search", "Search", "search", search)}
      ${tool("notifications", "Notifications", "notifications", "notifications.html")}
      ${tool("menu", "Open settings", "header_app_options", "settings.html")}
    </div>
  </header>`;
}
