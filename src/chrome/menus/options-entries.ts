/*
 * Builds the markup of the options menu: a profile link on top, groups of page links, and a last
 * link to sign out or in. Whether `knownMember` returns a member decides both ends of it: a
 * member's own profile comes with the sign-out link, a profile read from the device with the
 * sign-in link. The groups in between are the same for both. Nothing is kept between calls, so a
 * change of member shows after the menu is built again.
 */
import { type KnownMember, knownMember, PROFILE_KEY } from "../../account/known-member";
import { accountStore } from "../../backend/account-store";
import { cssPicture, pageAddress, type Query } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { looseTextOf, recordOf } from "../../kit/read";
import { readJson } from "../../kit/storage";
import { drawing } from "../drawings";
import type { IconKey } from "../icons/keys";
import { icon } from "../icons/registry";

type Entry = readonly [title: string, caption: string, icon: IconKey, page: string, query?: Query];

/**
 * Each inner list becomes one `options-group`, in this order. A page may occur twice with a
 * different query: "Settings" and "About REROZORA" both lead to `settings`.
 */
const GROUPS: readonly (readonly Entry[])[] = [
  [
    ["My Personas", "Manage and switch personas", "my_persona_playing_as", "personas"],
    ["My RPs", "View and continue your stories", "my_rps", "rps"],
    ["Favorites", "Your favorite characters and RPs", "favourites", "favorites-page"],
    ["My Creations", "Your characters and scenarios", "my_creations", "creations"],
    ["My Submissions", "Review status and moderator feedback", "my_submissions", "submissions"],
    ["My Drafts", "Continue unfinished creations", "my_drafts", "drafts"],
    ["Import RP", "Bring an existing story into REROZORA", "imported_rp_history", "import-rp"],
  ],
  [
    ["Messages", "Direct messages and group conversations", "notification_comments", "messages"],
    ["Notifications", "Messages, updates and announcements", "notifications", "notifications"],
    ["Settings", "Account, preferences and more", "settings", "settings"],
    ["Support", "Help Center and contact support", "support", "support"],
  ],
  [["About REROZORA", "App version, terms and more", "about", "settings", { view: "about" }]],
];

type Shown = Pick<KnownMember, "name" | "handle" | "picture">;

/** A visitor may have written a profile, too. */
const visitorProfile = (): Shown =>
  readJson(accountStore, PROFILE_KEY, (value) => {
    // Stored fields come last and so replace the defaults, one by one: a record with just a name
    // keeps the default handle.
    const { name, handle } = { name: "ZeduzuruRizi", handle: "rerozora", ...recordOf(value) };
    return { name: looseTextOf(name), handle: looseTextOf(handle).replace(/^@/, ""), picture: "" };
  });

/** The content of the options menu, for the member who is signed in or for a visitor. */
export function optionsMenu(): Markup {
  const member = knownMember();
  const { name, handle, picture } = member ?? visitorProfile();
  return html`
    <a class="options-profile" href="${pageAddress("profile")}"><span class="options-avatar" aria-hidden="true"
        style="--picture: ${cssPicture(picture)}"></span>
      <span><strong>${name}</strong>${handle && html`<small>@${handle}</small>`}</span></a>
    ${GROUPS.map((entries) => html`<div class="options-group">${entries.map(entryMarkup)}</div>`)}
    ${member ? signOutEntry() : signInEntry()}`;
}

const signOutEntry = (): Markup => html`
  <a class="options-logout" data-control="sign-out"
    href="${pageAddress("auth", { view: "login", signout: 1 })}">${drawing("logout")}Log Out</a>`;
const signInEntry = (): Markup => html`
  <a class="options-logout options-login" href="${pageAddress("auth")}">${drawing("person")}Sign in</a>`;

/**
 * `map` calls this with the index as a second argument, so a second parameter added here would
 * receive that number.
 */
const entryMarkup = ([title, caption, key, page, query]: Entry): Markup => html`
  <a class="options-entry" href="${pageAddress(page, query)}"><span class="options-entry-icon">${icon(key)}</span>
    <span><strong>${title}</strong><small>${caption}</small></span></a>`;
