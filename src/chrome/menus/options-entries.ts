import { pageAddress, type Query } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { recordOf, wordOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import { type Drawing, drawing } from "../drawings";

type Entry = readonly [title: string, caption: string, icon: Drawing | null, page: string, query?: Query];

const GROUPS: readonly (readonly Entry[])[] = [
  [
    ["My Personas", "Manage and switch personas", "people", "personas"],
    ["My RPs", "View and continue your stories", "bubble", "rps"],
    ["Favorites", "Your favorite characters and RPs", "heart", "favorites-page"],
    ["My Creations", "Your characters and scenarios", "pencil", "creations"],
    ["My Submissions", "Review status and moderator feedback", "pageChecked", "submissions"],
    ["My Drafts", "Continue unfinished creations", "page", "drafts"],
    ["Import RP", "Bring an existing story into REROZORA", "bubble", "import-rp"],
  ],
  [
    ["Messages", "Direct messages and group conversations", null, "messages"],
    ["Notifications", "Messages, updates and announcements", "bell", "notifications"],
    ["Settings", "Account, preferences and more", "gear", "settings"],
    ["Support", "Help Center and contact support", "rescue", "support"],
  ],
  [["About REROZORA", "App version, terms and more", "info", "settings", { view: "about" }]],
];

/** The member as this device last knew them. */
export interface ShownProfile {
  name: string;
  handle: string;
}

export const shownProfile = (store: Store): ShownProfile =>
  readJson(store, "rerozora-profile", (value) => {
    const { name, handle } = { name: "ZeduzuruRizi", handle: "rerozora", ...recordOf(value) };
    return { name: wordOf(name), handle: wordOf(handle).replace(/^@/, "") };
  });

/** What the options dropdown holds. */
export const optionsMenu = ({ name, handle }: ShownProfile): Markup => html`
  <a class="options-profile" href="${pageAddress("profile")}"><span class="options-avatar" aria-hidden="true"></span>
    <span><strong>${name}</strong><small>@${handle}</small></span></a>
  ${GROUPS.map((entries) => html`<div class="options-group">${entries.map(drawnEntry)}</div>`)}
  <a class="options-logout" href="${pageAddress("auth", { view: "login", signout: 1 })}">${drawing("logout")}Log Out</a>`;

const drawnEntry = ([title, caption, icon, page, query]: Entry): Markup => html`
  <a class="options-entry" href="${pageAddress(page, query)}"><span class="options-entry-icon">${icon && drawing(icon)}</span>
    <span><strong>${title}</strong><small>${caption}</small></span></a>`;
