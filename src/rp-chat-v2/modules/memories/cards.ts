/*
 * Draws one story memory as a tile for the list. A private memory that hasn't been revealed gets a
 * lock instead of its picture, a fixed heading and text, and a button to reveal it; any other
 * shows its content, with buttons to view and to edit. The buttons do nothing by themselves: they
 * carry an action and the memory's id as data attributes for the code that mounts the screen.
 */
import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { DEFAULT_ILLUSTRATION, formatDay, type StoryMemory } from "./records";

/** What a card needs besides its memory. */
export interface CardContext {
  /**
   * This is taken out of its object and handed to map, so an implementation can't rely on "this".
   */
  nameOf(id: string): string;
  isRevealed(id: string): boolean;
  inFolder(picture: string): string;
}

export function memoryCard(memory: StoryMemory, context: CardContext): Markup {
  const { id, lockedFields, significance } = memory;
  // Cover, body, footer, buttons and delete label all follow this one value, so they can't
  // disagree about what is hidden.
  const isHidden = memory.isPrivate && !context.isRevealed(id);
  const significancePill = html`<span class="pill importance ${significance.toLowerCase()}">${significance}</span>`;
  const lockPill =
    lockedFields.length > 0 && html`<span class="pill module-locked" title="Protected fields">Protected</span>`;
  // The hidden body gets the id and the pills but not the memory, so title, summary and people
  // stay out of its markup. Significance and protection are still shown.
  const body = isHidden
    ? hiddenBody(id, significancePill, lockPill)
    : openBody(memory, context, significancePill, lockPill);
  return html`<article class="tile module-card smm-card" ${attributes({ "data-key": id, "data-id": id })}>
    ${
      isHidden
        ? html`<span class="module-cover">${icon("lock")}</span>`
        : html`<img class="module-cover" src="${context.inFolder(memory.image || DEFAULT_ILLUSTRATION)}" alt=""
          loading="lazy" decoding="async">`
    }
    <div class="module-card-body">${body}</div>
    <div class="module-card-actions">
      <small class="muted">${isHidden ? "Private information" : updated(memory)}</small>
      ${isHidden ? button("reveal", id, "Reveal") : html`${button("inspect", id, "View")}${button("edit", id, "Edit")}`}
      <button type="button" class="btn icon-button smm-trash" data-action="delete" ${attributes({
        "data-id": id,
        "aria-label": `Delete ${isHidden ? "hidden memory" : memory.title}`,
      })}>${icon("trash")}</button>
    </div>
  </article>`;
}

/**
 * If nobody remembers the memory, the joined names are empty and the card says "Not assigned". A
 * count of zero linked records is left out.
 */
const openBody = (
  { id, title, type, date, summary, whoRemembers, relatedIds, evidenceKind }: StoryMemory,
  { nameOf }: CardContext,
  significancePill: Markup,
  lockPill: Markup | false,
): Markup => html`
  <h3 id="${headingOf(id)}">${title}</h3>
  <div class="module-chips">
    <span class="pill type">${type}</span>
    ${significancePill}
    <span class="pill">${formatDay(date)}</span>
    <span class="pill status">${evidenceKind === "perspective" ? "Subjective memory" : "Canonical event"}</span>
    ${lockPill}
  </div>
  <p class="module-excerpt">${summary}</p>
  <p class="smm-people">
    ${icon("people")}
    ${whoRemembers.map(nameOf).join(", ") || "Not assigned"}
    ${relatedIds.length > 0 && ` · ${relatedIds.length} linked`}
  </p>
`;

const hiddenBody = (
  id: string,
  significancePill: Markup,
  lockPill: Markup | false,
): Markup => html`<h3 id="${headingOf(id)}">Private memory</h3>
  <div class="module-chips">
    <span class="pill type">Private</span>${significancePill}<span class="pill">Hidden</span>${lockPill}
  </div>
  <p>This memory is hidden to avoid revealing information your Persona may not know.</p>
  <p class="smm-people">Private — reveal to inspect</p>`;

/**
 * Keeps the day of an ISO time: "2025-01-01T09:30:00.000Z" is cut to "2025-01-01" before it is
 * formatted. An empty time gives an empty text, without the word "Updated".
 */
const updated = ({ updatedAt }: StoryMemory): string => updatedAt && `Updated ${formatDay(updatedAt.slice(0, 10))}`;

/** The id of a card's heading. It tells screen readers to which card a button belongs. */
const headingOf = (id: string): string => `smm-heading-${id}`;

/**
 * The description points to the heading's id, so both kinds of card body must draw a heading with
 * it.
 */
const button = (action: string, id: string, label: string): Markup =>
  html`<button type="button" class="btn" data-action="${action}" data-id="${id}" aria-describedby="${headingOf(id)}">
    ${label}
  </button>`;
