/*
 * Shows, edits, adds and deletes a single event of the timeline, chosen by the part of the address
 * after `timeline/`. Stored events can be edited, whereas transitions derived from replies share
 * the same detail view but offer just a link to their source. The editor's form carries the
 * event's id in its own id, which is how `writeEvent` knows what to save. Deleting asks first, and
 * is exported so that other screens can decide what happens once the event is gone.
 */
import "./timeline.css";
import { btn, empty, icon, submitButton } from "../../chat-ui/ui-components";
import { isolateBidi } from "../../kit/bidi";
import { askFirst } from "../../kit/dialog";
import { attributes, html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { changeAndSave } from "../app/change-and-save";
import { fields } from "../app/form-fields";
import { discardFormDraft } from "../app/forms";
import type { FormWriter, Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { dropRecord, putRecord } from "../editors/story-records";
import type { RpTimelineEvent } from "../model/story-data";
import { formatStoredDate } from "../model/story-day";
import { newEvent } from "../model/timeline";
import {
  EVENT_TYPES,
  editedEvent,
  editRoute,
  eventRoute,
  orNone,
  PHASES,
  type Transition,
  transitionsIn,
} from "./timeline-records";

/** `timeline/ID` shows an event, `timeline/edit:ID` edits it, and `timeline/new` adds one. */
function eventScreen(app: RpChatApp, rest: string): Markup {
  const { model } = app;
  if (rest === "new") return editor(app, null);
  // Compares ids in their encoded form, as `eventRoute` and `editRoute` write them: "edit:a%20b"
  // becomes "a%20b", which fits the id "a b". Encoding turns a colon into "%3A", so an id that
  // itself begins with "edit:" isn't mistaken for the prefix.
  const isNamed = ({ id }: { id: string }) => encodeURIComponent(id) === rest.replace(/^edit:/, "");
  const event = model.data.timeline.find(isNamed);
  if (event) return rest.startsWith("edit:") ? editor(app, event) : eventDetail(event);
  // Transitions aren't stored in the timeline, so they are looked for only after no event has
  // matched. There is no editor for them: an address with "edit:" shows their details as well.
  const transition = transitionsIn(model.rp.derived).find(isNamed);
  return transition ? transitionDetail(transition) : empty("This event is no longer part of the timeline.", BACK);
}

const BACK = html`<button type="button" class="btn" data-route="timeline">Back to timeline</button>`;

/**
 * What a stored event and a transition have in common, so that `detail` can show either of them.
 */
type EventFacts = Pick<RpTimelineEvent, "title" | "date" | "phase" | "type" | "source">;

function detail({ title, date, phase, type, source }: EventFacts, rest: Markup): Markup {
  const day = formatStoredDate(date);
  // Any source but "automatic", also a missing one, counts as the member's own: "Added by" then
  // says "You" and the status "Manual event".
  const isAutomatic = source === "automatic";
  const facts = [
    ["Event type", type || "Story event"],
    ["Date", day || "Unspecified"],
    ["Time / phase", phase || "Unspecified"],
    ["Added by", isAutomatic ? "Story continuity" : "You"],
    ["Status", isAutomatic ? "Canonical" : "Manual event"],
  ];
  return html`<article class="tile event-detail">
    <span class="eyebrow">EVENT DETAILS</span>
    <h2>${title}</h2>
    <p class="muted">${day || "Date unspecified"}</p>
    <dl>${facts.map(([name, value]) => html`<div><dt>${name}</dt><dd>${value}</dd></div>`)}</dl>
    ${rest}
  </article>`;
}

const eventDetail = (event: RpTimelineEvent): Markup =>
  html`
    ${detail(
      event,
      html`
        <p class="event-text">${event.text || "No description."}</p>
        <button type="button" class="btn primary" data-route="${editRoute(event.id)}">Edit event</button>
      `,
    )}
    <div class="tools-row">${BACK}${btn(`delete-event:${event.id}`, "Delete event", "danger")}</div>
  `;

/**
 * Supplies the facts that a transition doesn't carry itself. Its phase is also its title, and
 * since no date is given, `detail` shows it as unspecified.
 */
const transitionDetail = ({ phase, variantId }: Transition): Markup =>
  html`
    ${detail(
      { title: phase, phase, type: "Scene event", source: "automatic" },
      html`
        <p class="event-text">Canonical transition · precision preserved</p>
        ${btn(`source:${variantId}`, "View source ›")}
      `,
    )}
    ${BACK}
  `;

/** The id of an event's form. A new event has one of its own, without an id at its end. */
const formOf = (id: string): string => `event/${id}`;

/**
 * The same form serves both cases, with null for a new event. The limit of the description grows
 * with a stored text: 1400 characters give a `maxlength` of 1400, since a fixed 1000 would be less
 * than what is already there.
 */
function editor({ model }: RpChatApp, event: RpTimelineEvent | null): Markup {
  // The blank event lends its empty fields to the form and isn't stored. `writeEvent` creates the
  // real one under the id that it is given.
  const { title, date, text, important } = event ?? newEvent("");
  // A stored event keeps its phase here even if it is empty, and `orNone` then offers
  // "Unspecified". With the fallback for new events, merely opening and saving an old one would
  // give it a time.
  const phase = event ? event.phase : model.phase() || "Late evening";
  // The type follows the same rule: a new event starts as "Scene event", while a stored one
  // without a type stays without.
  const type = event ? event.type : EVENT_TYPES[0];
  return html`<form id="${formOf(event?.id ?? "")}">
    ${fields(
      [
        {
          name: "title",
          label: "Event title *",
          extra: {
            required: true,
            pattern: ".*\\S.*",
            title: "Give the event a title.",
            placeholder: "e.g. Arrival, Conversation, Mission...",
          },
        },
        { name: "date", label: "Date or fictional era" },
        [
          { name: "phase", label: "Time / phase", as: orNone(PHASES, !phase, "Unspecified") },
          { name: "type", label: "Event type", as: orNone(EVENT_TYPES, !type, "Story event") },
        ],
        {
          name: "text",
          label: "Description",
          as: "area",
          extra: {
            rows: 4,
            maxlength: Math.max(1000, text.length),
            placeholder: "Describe what happened, who was involved, and why it matters in the story...",
          },
        },
      ],
      { title, date, phase, type, text },
    )}
    <label class="check-field">
      <input type="checkbox" name="important" value="yes" ${attributes({ checked: important === true })}>
      Mark as important
    </label>
    <div class="savebar">
      ${btn(`cancel-event:${event?.id ?? ""}`, "Cancel")}
      ${submitButton(html`${icon("check")}Save event`)}
    </div>
  </form>`;
}

/** If another device has deleted the event in the meantime, it is added again with everything in the form. */
const writeEvent: FormWriter = ({ model }, values, changes, id) => {
  const { timeline } = model.data;
  // The event is looked up again at the time of saving, and not taken from when the form was
  // drawn, because the timeline may have changed since.
  const stored = timeline.find((each) => each.id === id);
  // A stored event gets just the changes, so fields that were altered elsewhere in the meantime
  // survive. An event that isn't stored needs all values, as the changes alone would leave out
  // whatever the member hadn't touched.
  const event = stored ? editedEvent(stored, changes) : editedEvent(newEvent(id), values);
  putRecord(timeline, event);
  return { viewRoute: eventRoute(id), editRoute: editRoute(id) };
};

/** `deleted` is called as soon as the event has disappeared. If the service refuses, the event comes back. */
export async function deleteEvent(app: RpChatApp, id: string, deleted: () => void): Promise<void> {
  // The title is needed for the question alone. An event that is already gone gives an empty one.
  const title = app.model.data.timeline.find((event) => event.id === id)?.title ?? "";
  // A title in a right-to-left script could reorder the quotation marks and words around it, so it
  // is isolated from the sentence.
  const isSure = await askFirst({
    title: "Delete this timeline event?",
    text: `“${isolateBidi(title)}” will be removed from the story’s timeline.`,
    confirm: "Delete event",
    danger: true,
  });
  if (!isSure) return;
  // The promise is kept and awaited only after `deleted` has run, so the screen can change without
  // waiting for the service. Awaiting it at the end still passes a failure on to the caller.
  const saving = changeAndSave(app, ({ timeline }) => dropRecord(timeline, id));
  deleted();
  await saving;
}

/**
 * The route ends with a slash, and what follows it reaches the screen, title and subtitle as
 * `rest`. The form key "event/" likewise covers every id that `formOf` makes.
 */
export const timelineEvent: Tool = {
  route: "timeline/",
  title: (rest) =>
    rest === "new" ? "Add Timeline Event" : rest.startsWith("edit:") ? "Edit Timeline Event" : "Timeline & Events",
  // "new" has to be the whole rest, whereas "edit:" is followed by an id. An event whose id is
  // "news" is therefore shown without this subtitle.
  subtitle: (rest) => (/^(new$|edit:)/.test(rest) ? "Record an important moment in this RP." : ""),
  screen: eventScreen,
  forms: { "event/": writeEvent },
  actions: {
    /** Only Cancel forgets what was typed. It is kept when the member leaves in any other way. */
    "cancel-event"(app, args) {
      // The draft is discarded under the same form id that `editor` uses. The Cancel button of a
      // new event has no id after its colon, which stands for the form "event/".
      discardFormDraft(app, formOf(wholeId(args)));
      app.navigate("timeline");
    },
    "delete-event": (app, args) => deleteEvent(app, wholeId(args), () => app.navigate("timeline")),
  },
};
