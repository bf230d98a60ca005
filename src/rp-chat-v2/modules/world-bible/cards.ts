/*
 * Draws the card for one row of a World Bible category: its cover, heading, labels, text, linked
 * records and buttons. The row decides whether it is shared or manual, and the category decides
 * its style and whether it starts hidden. Buttons carry an action in data-act and an id in
 * data-id, and nothing here acts on them.
 */
import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { initialOf } from "../../../kit/initial";
import { localDay } from "../../../kit/local-time";
import { looseTextOf, recordOf, textOf, textsOf } from "../../../kit/read";
import { storyOrStandalone } from "../frame/story-or-standalone";
import type { WorldBibleCategorySpec } from "./categories";
import { type BibleRow, categoryPicture, isProtected, pictureOf, titleOf } from "./entries";

/** What a card needs besides its row. */
export interface CardContext {
  category: WorldBibleCategorySpec;
  /**
   * Asked only for rows in a category of kind "secrets".
   */
  isRevealed: (id: string) => boolean;
  nameOf: (id: string) => string;
  inFolder: (picture: string) => string;
}

export function rowCard(row: BibleRow, context: CardContext): Markup {
  const { category } = context;
  const id = looseTextOf(row.id);
  // Rows with a recordType come from another screen. They can be opened from here but not edited
  // or deleted.
  const isShared = row.recordType !== undefined;
  // A hidden secret is left out of the markup, not just covered by a style: title, picture,
  // period, text and links are all replaced or omitted. Any new detail on the card needs the same
  // check.
  const isHidden = category.kind === "secrets" && !context.isRevealed(id);
  const title = titleOf(row) || "Untitled";
  // The other kinds have no class of their own, so the lookup gives undefined for them.
  const kinds = { timeline: "swb-timeline-card", relationships: "swb-relationship-card" } as Record<string, string>;
  // Checked before isShared, so a shared row from canon reads "From canon" and still gets the
  // "Shared record" label.
  const isCanon = row.source === "canon";
  return html`<article class="tile module-card swb-card ${kinds[category.kind]} ${isHidden && "swb-secret"}"
      data-key="${id}">
    ${isHidden ? html`<span class="module-cover">${icon("lock")}</span>` : cover(row, title, context)}
    <div class="module-card-body">
      <h3 id="${headingOf(id)}">${isHidden ? "Concealed secret" : title}</h3>
      <div class="module-chips">
        <span class="${isCanon ? "pill" : "pill manual"}">
          ${isCanon ? "From canon" : isShared ? "Shared" : "Manual"}
        </span>
        <span class="pill">${category.title}</span>
        ${
          !isHidden &&
          looseTextOf(recordOf(row.fields).period) &&
          html`<span class="pill">${looseTextOf(recordOf(row.fields).period)}</span>`
        }
        ${isProtected(row) && html`<span class="pill module-locked">Protected</span>`}
        ${isShared && html`<span class="pill">Shared record</span>`}
      </div>
      <p>${isHidden ? "Reveal deliberately to view or edit this secret." : textIn(row)}</p>
      ${!isHidden && links(row, context)}
    </div>
    <div class="module-card-actions">
      <small class="muted">${isHidden ? "Spoiler-safe" : updated(row)}</small>
      ${isHidden ? act("reveal", id, "Reveal") : actions(id, title, isShared)}
    </div>
  </article>`;
}

/**
 * Takes the first text that isn't empty. A row with no description but with a summary shows the
 * summary, even if it also has a role.
 */
const textIn = (row: BibleRow): string =>
  looseTextOf(row.description) || looseTextOf(row.summary) || looseTextOf(row.role) || "No description yet.";

/** The id of a card's heading. It tells screen readers to which card a button belongs. */
const headingOf = (id: string): string => `swb-heading-${id}`;

const act = (action: string, id: string, label: string): Markup =>
  html`<button type="button" class="btn" data-act="${action}" data-id="${id}" aria-describedby="${headingOf(id)}">
    ${label}
  </button>`;

/**
 * The delete button shows only an icon, so its label names the entry. Edit and Open have visible
 * text and refer to the card's heading instead.
 */
const actions = (id: string, title: string, isShared: boolean): Markup =>
  isShared
    ? act("shared", id, "Open")
    : html`${act("edit", id, "Edit")}<button type="button" class="btn icon-button" data-act="delete" ${attributes({
        "data-id": id,
        "aria-label": `Delete ${title}`,
      })}>${icon("trash")}</button>`;

/**
 * Gives false when nothing is linked, so no empty line appears. The separator precedes each link
 * but the first: three links get two dots.
 */
const links = (row: BibleRow, { nameOf }: CardContext): Markup | false => {
  const related = textsOf(row.relatedIds);
  return (
    related.length > 0 &&
    html`<p class="module-links">
      ${storyOrStandalone("Linked:", "Linked stable IDs:")}
      ${" "}
      ${related.map(
        (id, at) =>
          html`
            ${at > 0 && " · "}
            <button type="button" class="btn text-link" data-act="linked" data-id="${id}">${nameOf(id)}</button>
          `,
      )}
    </p>`
  );
};

/**
 * Without a usable date, the card shows a neutral text instead of an empty "Updated".
 */
function updated({ updatedAt }: BibleRow): string {
  const day = localDay(textOf(updatedAt));
  return day ? `Updated ${day}` : "Established state";
}

/**
 * Tries the row's own picture, then the category's, then an initial for characters or an icon for
 * the rest. The category's picture is a name that still needs its folder, whereas pictureOf is
 * given inFolder itself.
 */
function cover(row: BibleRow, title: string, { category, inFolder }: CardContext): Markup {
  const own = pictureOf(row.image, inFolder);
  const common = categoryPicture(category.id, category.kind);
  const picture = own || (common && inFolder(common));
  // The empty alt text marks the picture as decoration, since the heading already names the entry.
  if (picture) return html`<img class="module-cover" src="${picture}" alt="" loading="lazy" decoding="async">`;
  if (category.kind === "characters")
    return html`<span class="module-cover module-initial">${initialOf(title) || "?"}</span>`;
  return html`<span class="module-cover">${icon(category.kind === "relationships" ? "heart" : "book")}</span>`;
}
