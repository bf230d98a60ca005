/*
 * Draws the activity log: a card for each entry and an inspector with the details of one. Both ask
 * isHidden first, so a private entry that the member hasn't revealed shows the same placeholder
 * title in either place, while its type, status and time stay visible. Buttons carry the id of an
 * entry or source in data attributes, and acting on them is left to the caller, who also keeps the
 * selection and the revealed ids in LogView.
 */
import { icon, type StoryIcon } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { type EngineActivityEvent, LABELS, OUTCOMES } from "./records";

/** What the member has selected and revealed in the log. */
interface LogView {
  /**
   * The id of the entry whose card is marked as active. If no entry has this id, no card is
   * marked.
   */
  selected: string;
  /**
   * Ids of private entries that may be shown in full. Public entries don't need to be in it.
   */
  revealed: ReadonlySet<string>;
}

/** Each kind of entry has the icon of the tool to which it leads. */
export const ICONS = {
  chat: "my_rps",
  world_bible: "world_bible",
  memory: "memories",
  timeline: "timeline_events",
  knowledge: "knowledge_theories",
  system: "preferences",
  import: "imported_rp_history",
} satisfies Record<string, StoryIcon>;

/** An entry as the log lists it. */
export function eventCard(event: EngineActivityEvent, view: LogView): Markup {
  const hidden = isHidden(event, view);
  // Also used in the aria-label below, so a screen reader isn't told the real title of a hidden
  // entry either.
  const title = hidden ? "Restricted activity" : event.title;
  // The false values are filtered out before joining: a selected hidden entry gets "active
  // restricted", an ordinary one gets an empty string.
  const classes = [event.id === view.selected && "active", hidden && "restricted"].filter(Boolean).join(" ");
  return html`<button type="button" class="tile sva-event ${classes}" data-key="${event.id}" data-select="${event.id}"
      aria-label="Inspect ${title}">
    <span class="sva-icon sva-${event.type}">${icon(ICONS[event.type])}</span>
    <span class="sva-words">
      <strong>${title}</strong>
      <span>
        ${hidden ? "This event contains spoiler-protected information. Reveal deliberately to inspect." : event.summary}
      </span>
      <small>
        ${LABELS[event.type]}${!hidden && event.entityLabel && ` · ${event.entityLabel}`} · ${timeOf(event)}
      </small>
    </span>
    ${outcome(event)}
  </button>`;
}

/** All details of an entry, beside the log. */
export function inspector(
  event: EngineActivityEvent | undefined,
  view: LogView,
  inFolder: (name: string) => string,
): Markup {
  if (!event) return html`<p>No event selected</p>`;
  const hidden = isHidden(event, view);
  // While an entry is hidden, its picture is withheld along with the text, and a reveal button
  // takes the place of detail. The inFolder function turns the bare file name of the image into an
  // address.
  return html`
    ${!hidden && event.image && html`<img class="sva-picture" src="${inFolder(event.image)}" alt="" loading="lazy">`}
    <span class="eyebrow">${LABELS[event.type]}</span>
    <h3>${hidden ? "Restricted activity" : event.title}</h3>
    <p class="module-chips">${outcome(event)}<span class="pill">${timeOf(event)}</span></p>
    ${
      hidden
        ? html`
          <h4>Spoiler protected</h4>
          <p>
            This activity entry remains hidden until you deliberately reveal it. Viewing never changes your Persona's
            knowledge.
          </p>
          <button type="button" class="btn primary" data-reveal="${event.id}">${icon("eye")}Reveal this entry</button>
        `
        : detail(event)
    }
    <p class="muted">Read-only history · No RP interruption</p>
  `;
}

/**
 * Called only for entries that aren't hidden, as it shows everything without checking. Changes and
 * related records disappear with their headings when empty, but the source heading stays and is
 * followed by a sentence saying that there are none. The prefixes "link-" and "source-" keep the
 * keys apart when the same id occurs in both lists.
 */
const detail = ({ summary, changes, links, sources }: EngineActivityEvent): Markup => html`
  <h4>What happened</h4>
  <p class="module-prose">${summary || "No public detail available."}</p>
  ${
    changes.length > 0 &&
    html`
      <h4>Changes recorded</h4>
      ${changes.map(
        ({ field, before, after }) => html`<p>
          <strong>${field}</strong><br>${before || "Not set"} → ${after || "Not set"}
        </p>`,
      )}
    `
  }
  ${
    links.length > 0 &&
    html`
      <h4>Related records</h4>
      ${links.map(
        ({ id, label }) =>
          html`<button type="button" class="btn text-link" data-key="link-${id}" data-open-entry="${id}">
            ${label}
          </button>`,
      )}
    `
  }
  <h4>Source evidence</h4>
  ${sources.map(
    ({ id, label }) =>
      html`<button type="button" class="btn text-link" data-key="source-${id}" data-open-source="${id}">
        ${label}
      </button>`,
  )}
  ${
    sources.length === 0 &&
    html`<p>${storyOrStandalone("No source was recorded.", "No source references were provided by the host.")}</p>`
  }
`;

/**
 * The search in filterActivity applies the same rule, and the two have to agree, or a search could
 * find an entry by words that its card conceals.
 */
const isHidden = (event: EngineActivityEvent, { revealed }: LogView): boolean =>
  event.private && !revealed.has(event.id);

const timeOf = ({ at }: EngineActivityEvent): string => {
  const time = new Date(at);
  // An empty or unreadable timestamp gives an invalid date, which would otherwise be printed as
  // "Invalid Date".
  if (Number.isNaN(time.getTime())) return "Unknown time";
  // The format is fixed to British English, but the hour is that of the reader's own time zone.
  return time.toLocaleString("en-GB", {
    day: "2-digit",
    month: "short",
    year: "numeric",
    hour: "2-digit",
    minute: "2-digit",
  });
};

const outcome = ({ status }: EngineActivityEvent): Markup =>
  html`<span class="pill sva-outcome sva-${status}">${OUTCOMES[status]}</span>`;
