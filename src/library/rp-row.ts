import { icon } from "../chrome/icons/registry";
import { holdable } from "../chrome/menus/card-menus";
import { cssPicture } from "../kit/address";
import { isolateBidi } from "../kit/bidi";
import { type CardList, cardList } from "../kit/card-list";
import { html, type Markup } from "../kit/html";
import type { SavedRp } from "../service/stories";
import { chatAddress } from "../start-story/open-chat";
import { describeCard } from "./favourites/starred-cards";
import "./rp-row.css";

export interface RpRowUse {
  pictureOf(rp: SavedRp): string | undefined;
  openOptions(rp: SavedRp): void;
}

/** Draws the member's RPs. A press on a row opens the story, and the button with the dots opens its options. */
export const rpRows = ({ pictureOf, openOptions }: RpRowUse): CardList<SavedRp> =>
  cardList(rowMarkup, (row, rp) => {
    row.querySelector(".rp-open")?.addEventListener("click", () => location.assign(chatAddress(rp.id)));
    row.querySelector(".rp-archive")?.addEventListener("click", () => openOptions(rp));
    showPicture(row, rp, pictureOf(rp));
  });

/** The picture can come later than the row. The row isn't redrawn for it, since it may have the focus. */
export function showPicture(row: HTMLElement, { id, title, personaName }: SavedRp, image = ""): void {
  row.style.setProperty("--story-picture", cssPicture(image));
  const subtitle = personaName && `Playing as ${isolateBidi(personaName)}`;
  describeCard(row, { id, title, subtitle, description: "A story waiting to continue.", tags: [], image });
}

function rowMarkup({ title, scenarioName, personaName }: SavedRp): Markup {
  // A new RP has the same title as its scenario, which isn't shown twice.
  const scenario = scenarioName === title ? "" : scenarioName;
  return html`<article class="rp-row rp-card" ${holdable()}>
    <button type="button" class="rp-open">
      <h2>${title}</h2>
      <p>
        ${scenario && html`<bdi>${scenario}</bdi>`}
        ${scenario && personaName && " · "}
        ${personaName && html`Playing as <bdi>${personaName}</bdi>`}
      </p>
    </button>
    <button type="button" class="icon-button rp-archive" aria-label="Options for ${title}" title="Story options">
      ${icon("three_dots_menu")}
    </button>
  </article>`;
}
