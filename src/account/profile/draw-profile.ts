/*
 * Writes a profile into elements that already stand on the page and skips those that the page
 * lacks. Each call of `drawProfile` fills every place again, also for empty values, so nothing of
 * an earlier profile stays behind. The dialogs for the links read their text back from those
 * places.
 */
import { cssPicture } from "../../kit/address";
import { openDialog } from "../../kit/dialog";
import { elementOf, html } from "../../kit/html";
import { type LineIcon, lineIcon } from "../look/line-icons";
import type { AccountProfile } from "./profile";

const NO_BIO = "Add a short bio about what you love to create.";

/** Puts the profile into its places on the page. */
export function drawProfile({ name, handle, email, bio, site, social }: AccountProfile): void {
  const at = (text: string) => (text ? `@${text}` : "");
  const places: Record<string, string> = {
    "account-name": name || "Not set",
    "account-handle": at(handle) || "Not set",
    "account-email": email || "Not set",
    "public-name": name || "Your name",
    "public-handle": at(handle) || "Choose a handle",
    "public-bio": bio || NO_BIO,
    "public-site": site,
    "public-social": at(social),
  };
  for (const [id, text] of Object.entries(places)) {
    const place = document.getElementById(id);
    if (place) place.textContent = text;
  }
  showLink("site", site !== "");
  showLink("social", social !== "");
  // This element shows only if both links do: with a website but no social handle it is hidden.
  document.querySelector(".profile-links > i")?.toggleAttribute("hidden", !site || !social);
}

/** Shows the member's picture, or the moon if there is none. */
export const drawPicture = (picture: string): void =>
  document
    .querySelector<HTMLElement>(".profile-avatar")
    ?.style.setProperty("--picture", picture ? cssPicture(picture) : "none");

const linkButton = (name: string) => document.querySelector<HTMLElement>(`.profile-links [data-link="${name}"]`);
const showLink = (name: string, isSet: boolean) => linkButton(name)?.toggleAttribute("hidden", !isSet);

/**
 * Call this once per page: it adds to what a place holds, so a second call would put a second icon
 * there.
 */
export function drawLineIcons(): void {
  for (const place of document.querySelectorAll<HTMLElement>("[data-line-icon]")) {
    place.prepend(elementOf(lineIcon(place.dataset.lineIcon as LineIcon)));
  }
}

/** Members can type anything as a link, so it is shown in full as text and never opened. */
export function openLinksAsText(): void {
  for (const [name, title] of [
    ["site", "Profile website"],
    ["social", "Social profile"],
  ] as const) {
    // The dialog's text is read at the press and not when the listener is added, so it is that of
    // the profile drawn last. That is why one call is enough, even before a profile has loaded.
    linkButton(name)?.addEventListener("click", () => {
      openDialog({
        label: title,
        className: "profile-link-dialog",
        body: html`
          <h2>${title}</h2>
          <p>${document.getElementById(`public-${name}`)?.textContent}</p>
          <div class="app-dialog-actions"><button type="button" class="button quiet" data-close>Close</button></div>
        `,
      });
    });
  }
}
