import { accountStore } from "../backend/account-store";
import { currentMemberId } from "../backend/client";
import type { ContentItem } from "../backend/transport/records";
import { icon } from "../chrome/icons/registry";
import { addToCharacterLibrary } from "../device/character-library";
import { pageAddress, pictureAddress } from "../kit/address";
import { html, type Markup } from "../kit/html";
import { findPublished } from "../kit/publish";
import { recordOf, textOf } from "../kit/read";
import { actionButton } from "../start-story/action-button";
import { openStartDialog } from "../start-story/start-rp";
import { openStoryDialog } from "../start-story/story-dialog";
import { genreTags, storyText } from "./story-description";

/** Opens a dialog with more about a story, a character or a world, and a button to use it. */
export function preview(item: ContentItem): void {
  const picture = pictureAddress(item.image);
  const dialog = openStoryDialog(
    item.title,
    html`
      ${picture && html`<img class="preview-picture" data-kind="${item.kind}" src="${picture}" alt="${item.title}">`}
      <div class="preview-text">
        <div class="byline">By <bdi>${item.author || "Creator"}</bdi></div>
        <p>${storyText(item)}</p>
        ${genreTags(item)}
        ${opening(item)}
      </div>
      ${startButton(item)}`,
    "story-preview",
  );
  findPublished("RerozoraContentReporting")?.attach(dialog.element.querySelector(".preview-text"), {
    ...item,
    visibility: item.public ? "public" : "",
    ownedByUser: item.creator_user_id === currentMemberId(),
  });
  dialog.element.querySelector("[data-start]")?.addEventListener("click", () => {
    dialog.close();
    openStartDialog(item);
  });
  dialog.element.querySelector("[data-cast]")?.addEventListener("click", () => {
    if (item.kind === "character") addToCharacterLibrary(accountStore, item);
  });
}

/** The button to start a scenario or to use a character. There is none for worlds: no creator can use them yet. */
function startButton({ kind, id }: ContentItem): Markup | null {
  if (kind !== "scenario" && kind !== "character") return null;
  return html`<div class="preview-actions">
    ${
      kind === "scenario"
        ? actionButton("Start RP", icon("play"), { "data-start": true }, "strong")
        : html`<a class="button primary" data-cast href="${pageAddress("creators/scenario/simple", { character: id })}">
          Create a scenario with this character
        </a>`
    }
  </div>`;
}

/** The beginning of the story, which tells more about it than any summary. */
function opening(item: ContentItem): Markup | null {
  const text = textOf(recordOf(item.payload).opening_message).trim();
  if (item.kind !== "scenario" || !text) return null;
  return html`<section class="preview-opening"><h3>How it begins</h3><div class="story-text">${text}</div></section>`;
}
