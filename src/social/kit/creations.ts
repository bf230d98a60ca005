/*
 * Draws a published creation as a card and wraps its content in the control that opens it. The
 * card prepares artwork, kind and title, then hands them to the link function, which picks a hub
 * button or an ordinary link. Only markup comes out, so the button form relies on a listener
 * elsewhere that reads `data-opens`.
 */
import "./creations.css";
import { icon } from "../../chrome/icons/registry";
import { pictureAddress } from "../../kit/address";
import { attributes, html, type Markup } from "../../kit/html";
import { hubQuery } from "../hub/address";
import { communityPage, hasCreationView } from "../hub/creation-place";
import type { PublicCreation } from "../records";
import { kindOf } from "./format";

/** A character or scenario that a member has published. */
export function creationCard(creation: PublicCreation): Markup {
  const { id, type, title, artworkUrl } = creation;
  const kind = kindOf(type);
  // An empty result selects the default icon for the creation's type below.
  const artwork = pictureAddress(artworkUrl);
  return creationLink(
    { id, label: `${kind}: ${title}`, className: "social-creation" },
    html`<span class="social-creation-art">${
      artwork
        ? html`<img src="${artwork}" alt="" loading="lazy" decoding="async">`
        : icon(type === "scenario" ? "create_scenario" : "create_character", true)
    }</span><span class="social-creation-kind">${kind}</span><strong>${title}</strong>`,
  );
}

/** A control that opens a creation: in the hub, or on its community page if the hub can't show it. */
export function creationLink(
  { id, label, className, focus }: { id: string; label: string; className: string; focus?: string },
  content: Markup,
): Markup {
  // Both forms share these, so class, label and key don't depend on which one is drawn.
  const marks = attributes({ class: className, "aria-label": label, "data-key": id });
  return hasCreationView()
    ? html`<button type="button" ${marks} data-opens="${hubQuery("creation", { id, focus })}">${content}</button>`
    : html`<a ${marks} href="${communityPage(id)}">${content}</a>`;
}
