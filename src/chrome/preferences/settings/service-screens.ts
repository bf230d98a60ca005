/*
 * Builds the screens for the account, privacy, stored data and the installed app. They take no
 * preferences: the account screen reads the member, and the about screen reads the installation's
 * configuration, each time it is drawn. That is why settingsPage can simply draw the account
 * screen again when the session changes. The rows that lead to the legal pages are shared by three
 * of the screens.
 */
import { knownMember, PROFILE_KEY } from "../../../account/known-member";
import { accountStore } from "../../../backend/account-store";
import { type FrontendConfig, installation } from "../../../backend/frontend-config";
import { pageAddress } from "../../../kit/address";
import { html, type Markup } from "../../../kit/html";
import { looseTextOf, recordOf } from "../../../kit/read";
import { readJson } from "../../../kit/storage";
import { card, linkRow } from "./controls";

/**
 * Screens about the account and the installed app. They tell members what can't be done yet, and what to do instead.
 */
export function accountScreen(): Markup {
  // Kept apart from the facts below, because it also decides how an empty one is worded. A known
  // member without a handle reads "Not set"; with no known member, an empty fact reads "Not signed
  // in".
  const member = knownMember();
  // The stored profile is read only when no member is known, so its facts can still be shown then.
  // The two sources aren't mixed: a field that the known member lacks isn't filled from the store.
  const { name, handle, email } = member ?? readJson(accountStore, PROFILE_KEY, recordOf);
  const facts = { "Display name": name, "Public handle": handle, Email: email };
  // The delete button does nothing by itself. settingsPage listens for clicks on the element
  // around this markup and looks for `data-delete-account`, so the button goes on working after a
  // redraw, but not without that attribute.
  return html`
    ${card(
      "Account information",
      "",
      html`<dl class="account-readonly">
        ${Object.entries(facts).map(
          ([name, value]) =>
            html`<dt>${name}</dt><dd>${looseTextOf(value) || (member ? "Not set" : "Not signed in")}</dd>`,
        )}
      </dl>`,
    )}
    ${linkRow("Edit public profile", "Name, handle, bio and links.", "user", pageAddress("profile", { edit: 1 }))}
    ${card(
      "Email & security",
      "You can’t change your email address here yet: contact Support instead. To change your password, log out and choose “Forgot password?”.",
    )}
    ${card(
      "Delete account",
      "What happens when you delete your account, and how to request it.",
      html`<button type="button" class="button danger account-delete-button" data-delete-account>
        Delete account
      </button>`,
      "account-delete-section",
    )}
    ${legalRows()}
  `;
}

/**
 * Both fields are disabled and hold a single empty option, so a member can't change them and there
 * is nothing to save. The name stands in a span, which doesn't label the field, hence the
 * `aria-label`.
 */
export const privacyScreen = (): Markup => html`
  ${card(
    "Profile privacy",
    "These controls require your account privacy service. Other members can see your public profile. Your stories stay private.",
    html`${["Profile visibility", "Activity privacy"].map(
      (name) => html`
        <div class="account-setting-field">
          <span>${name}</span>
          <select aria-label="${name}" disabled><option value="">Not available yet</option></select>
        </div>
      `,
    )}`,
  )}
  ${linkRow(
    "Message previews",
    "Manage notification display in one place.",
    "bell",
    pageAddress("notification-settings"),
  )}
  ${legalRows()}
`;

export const storageScreen = (): Markup => html`
  ${card(
    "Download My Data",
    "Request a secure export from your account when the export service is connected. Until then, request a copy here and we’ll send it to you.",
    html`<a class="button quiet" href="${pageAddress("legal-center/index", { request: "export" })}">
      Request account export
    </a>`,
  )}
  ${card("Local images", "Appearance uploads are stored only on this device. Replace or reset them in Appearance.")}
`;

export function aboutScreen(): Markup {
  const { buildInfo, legal } = installation();
  // Documents without an address are dropped before they are counted. With Terms at "/terms" and
  // Privacy at "", one link is drawn; when none is left, the card points to the Legal & Support
  // row below instead.
  const documents = Object.entries(recordOf(legal)).filter(([, address]) => looseTextOf(address) !== "");
  return html`
    ${card("REROZORA", "Stories, characters and persistent continuity.")}
    ${card("Installed version", installedVersion(buildInfo))}
    ${card(
      "Legal documents",
      documents.length > 0 ? "" : "You’ll find them under Legal & Support.",
      html`${documents.map(([title, address]) => html`<a href="${looseTextOf(address)}">${title}</a>`)}`,
      "settings-legal-documents",
    )}
    ${linkRow("Support", "Help and your existing tickets.", "help", pageAddress("support"))}
    ${legalRows()}`;
}

/**
 * Joins what is known with dots: version "2.1", build "7" and distribution "web" give "2.1 · Build
 * 7 · web". An empty or missing build or distribution is left out together with its dot.
 */
export function installedVersion(info: FrontendConfig["buildInfo"]): string {
  if (!info) return "Version information will be supplied by the installed application.";
  const { version = "", build, distribution } = info;
  return `${version}${build ? ` · Build ${build}` : ""}${distribution ? ` · ${distribution}` : ""}`;
}

/**
 * Both rows open the same page; only the first asks for a view of it.
 */
const legalRows = (): Markup => html`
  ${linkRow(
    "Privacy & Data",
    "Access, download, correction, erasure, deletion and recovery.",
    "shield",
    pageAddress("legal-center/index", { view: "privacy" }),
  )}
  ${linkRow(
    "Legal & Support",
    "Approved legal documents, complaints, appeals and consumer rights.",
    "help",
    pageAddress("legal-center/index"),
  )}`;
