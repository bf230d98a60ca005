/*
 * Loads one creation by its id, draws it as an article and then puts its likes and comments below.
 * The visibility check comes before the title and the drawing, so a hidden creation changes
 * neither.
 */
import { appDestination, pictureAddress } from "../../kit/address";
import { elementOf, html } from "../../kit/html";
import { SocialError } from "../contracts";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { textBlock } from "../kit/controls";
import { kindOf } from "../kit/format";
import { personRow } from "../kit/people";
import { isCreationVisible } from "../safety";
import { likesAndComments } from "./likes-and-comments";

/** One creation, with its likes and comments. */
export const creation: SocialView = async (place, { id = "", focus }, hub) => {
  const shown = await socialLayer().getCreation(id);
  // A hidden creation gives the error `NOT_FOUND`, so the message doesn't reveal that it exists.
  if (!isCreationVisible(shown)) throw new SocialError("NOT_FOUND");
  const { type, title, summary, creator, artworkUrl, detailUrl } = shown;
  hub.setTitle(kindOf(type));
  const artwork = pictureAddress(artworkUrl);
  const page = ownPage(detailUrl);
  place.append(
    elementOf(html`<article class="social-creation-page">
      ${artwork && html`<img src="${artwork}" alt="" decoding="async">`}
      <small>${kindOf(type)}</small>
      <h2>${title}</h2>
      ${creator && personRow(creator)}
      ${summary && textBlock(summary)}
      ${page && html`<a class="button quiet" href="${page}">Open full page</a>`}</article>`),
  );
  // Comes after the article is in `place`, because `likesAndComments` appends its own elements at
  // the end.
  await likesAndComments(place, { contentId: shown.id, focus });
  return undefined;
};

/** The address comes from data, so it may only lead to a page of this app. */
function ownPage(address: string | null): string | null {
  try {
    return address && appDestination(address);
  } catch {
    // A refused address counts as none: the creation still appears, just without its link.
    return null;
  }
}
