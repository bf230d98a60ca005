/*
 * Draws knowledge entries as cards for a list and as a reading view beside it. Both ask mayView
 * first, and a concealed entry gets placeholder texts and a button to reveal it instead of its
 * content. The context supplies the names behind ids, the revealed entries and the picture folder.
 * Nothing is changed here: buttons carry the id of the entry in data attributes, and a listener
 * elsewhere has to act and render again.
 */
import { icon } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { capitalise } from "../../../kit/initial";
import { pluralize } from "../../../kit/pluralize";
import type { LinkTargets } from "./editor";
import { DRAWINGS, KINDS_LABELS, type KnowledgeItem, mayView, statusOf } from "./records";

/** What cards and the reading view need besides the entry. */
export interface CardContext extends LinkTargets {
  /**
   * Handed to mayView with the entry. It is read-only, so drawing a card can't reveal anything.
   */
  revealed: ReadonlySet<string>;
  /**
   * The id of the entry whose card is marked as picked.
   */
  selected: string;
  inFolder: (picture: string) => string;
}

/**
 * An id can outlive its person, so a missing one gives a general name instead of an error.
 */
const nameOf = ({ people }: LinkTargets, id: string): string =>
  people.find((each) => each.id === id)?.name ?? "Unknown character";
const labelOf = ({ linkables }: LinkTargets, id: string): string =>
  linkables.find((each) => each.id === id)?.label ?? "Linked record";

/**
 * The order matters: the lock is chosen before the image is looked at, so a concealed entry
 * doesn't give itself away by its picture or the drawing of its kind.
 */
const cover = ({ image, kind }: KnowledgeItem, isHidden: boolean, { inFolder }: CardContext): Markup => {
  if (isHidden) return html`<span class="module-cover">${icon("lock")}</span>`;
  if (image) return html`<img class="module-cover" src="${inFolder(image)}" alt="" loading="lazy" decoding="async">`;
  return html`<span class="module-cover">${icon(DRAWINGS[kind])}</span>`;
};

/**
 * Draws one card. The id stays in the markup even when the entry is concealed, because opening and
 * revealing both need it.
 */
export function knowledgeCard(item: KnowledgeItem, context: CardContext): Markup {
  // Guards title, summary, people and links below, including the label for screen readers. A new
  // field on the card needs the same guard.
  const isHidden = !mayView(item, context.revealed);
  const [status, look] = statusOf(item);
  const { id } = item;
  // Drops the false parts, so a selected and hidden entry gets "picked concealed" and an ordinary
  // one gets no extra class.
  const marks = [id === context.selected && "picked", isHidden && "concealed"].filter(Boolean).join(" ");
  return html`<article class="tile module-card skt-card ${marks}" data-key="${id}" data-entity="${id}">
    ${cover(item, isHidden, context)}
    <div class="module-card-body">
      <h3>
        <button type="button" class="module-open" data-open="${id}"
            aria-label="View ${isHidden ? "hidden knowledge" : item.title}">
          ${isHidden ? "Hidden knowledge" : item.title}
        </button>
      </h3>
      <p class="module-excerpt">
        ${isHidden ? "Concealed to prevent spoilers. Reveal deliberately to inspect." : item.summary}
      </p>
      ${!isHidden && people(item, context)}
      <div class="module-chips">
        ${
          !isHidden &&
          html`
            <span class="pill">${KINDS_LABELS[item.kind]}</span>
            <span class="pill">${item.importance} significance</span>
            <span class="pill">${capitalise(item.evidence)}</span>
          `
        }
        <span class="pill skt-state ${look}">${isHidden ? "Restricted" : status}</span>
      </div>
      ${!isHidden && item.storyDate && html`<small class="muted">${item.storyDate}</small>`}
    </div>
    <div class="module-card-actions">
      ${
        isHidden
          ? html`<button type="button" class="btn" data-reveal="${id}">${icon("eye")}Reveal</button>`
          : html`
            <button type="button" class="btn" data-edit="${id}" aria-label="Edit ${item.title}">Edit</button>
            <button type="button" class="btn icon-button danger" data-delete="${id}" aria-label="Delete ${item.title}">
              ${icon("trash")}
            </button>
          `
      }
    </div>
  </article>`;
}

/**
 * One line of holders and links, such as "Ana, Ben · Old map". All holders are named but only the
 * first two links, to keep the card short. With neither, the result is false and no element is
 * made. The caller has to check that the entry may be viewed.
 */
function people(item: KnowledgeItem, context: CardContext): Markup | false {
  const holders = item.holders.map(({ personId }) => nameOf(context, personId)).join(", ");
  const links = item.linkedIds
    .slice(0, 2)
    .map((id) => labelOf(context, id))
    .join(", ");
  return (
    (holders || links) !== "" && html`<small class="muted">${[holders, links].filter(Boolean).join(" · ")}</small>`
  );
}

/**
 * Looked up by the origin of an entry, so a new origin needs its text here.
 */
const ORIGINS = {
  manual: "Manually established by user",
  accepted_rp: "Linked to accepted RP history",
  research: "Research only; not promoted to canon",
  unknown: "Origin not yet verified",
};

/** The entry that is being read, beside the list. */
export function inspector(item: KnowledgeItem | undefined, context: CardContext): Markup {
  // Nothing is selected, or the selected entry no longer exists, so a hint takes the place of the
  // entry.
  if (!item) {
    return html`
      <h3>Select an entry</h3>
      <p>Inspect facts, beliefs and unresolved questions without changing what any character knows.</p>
    `;
  }
  const { id } = item;
  // Returns before any content is read. Everything below relies on this and shows title, details
  // and holders without a further check.
  if (!mayView(item, context.revealed)) {
    return html`
      <h3>Restricted knowledge</h3>
      <p>This entry is hidden to avoid spoilers. Viewing it will not teach your Persona anything.</p>
      <button type="button" class="btn primary skt-primary" data-reveal="${id}">Reveal for player</button>
    `;
  }
  const [status, look] = statusOf(item);
  // Only the number of locked fields is shown, not which ones. Zero gets a phrase of its own.
  const locks = item.lockedFields.length;
  return html`
    <header>${cover(item, false, context)}<h3>${item.title}</h3></header>
    <div class="module-chips">
      <span class="pill">${KINDS_LABELS[item.kind]}</span>
      <span class="pill">${item.importance}</span>
      <span class="pill">${capitalise(item.evidence)}</span>
      <span class="pill skt-state ${look}">${status}</span>
    </div>
    <h4>Description</h4>
    <p class="module-prose">${item.summary || "No description added."}</p>
    ${item.details && html`<p class="module-prose">${item.details}</p>`}
    <h4>Individual knowledge boundaries</h4>
    ${item.holders.map(
      ({ personId, stance }) => html`<p>${nameOf(context, personId)} <span class="pill">${stance}</span></p>`,
    )}
    ${item.holders.length === 0 && html`<p>No character has been established as knowing this information.</p>`}
    <p class="muted">These states are not shared automatically with other characters.</p>
    <h4>Linked records</h4>
    ${item.linkedIds.map(
      (each) =>
        html`<button type="button" class="btn text-link" data-link="${each}">${labelOf(context, each)}</button>`,
    )}
    ${item.linkedIds.length === 0 && html`<p>No links yet.</p>`}
    <h4>Protection &amp; provenance</h4>
    <p>${locks ? pluralize(locks, "protected field") : "No locked fields"}<br>${ORIGINS[item.origin]}</p>
    <div class="module-card-actions">
      <button type="button" class="btn" data-edit="${id}" title="Edit entry">Edit</button>
      ${
        item.restricted &&
        html`<button type="button" class="btn" data-hide="${id}" title="Conceal again">Conceal</button>`
      }
    </div>
  `;
}
