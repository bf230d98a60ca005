/*
 * Shows the story's current date and time, a form to correct them, and a list of key events with a
 * short dialog to add or edit one. The form splits the stored era and phase over several fields,
 * of which just the needed ones are visible, and `writeStoryTime` puts them together again as one
 * date object. `dateFields` and `writeStoryTime` must therefore agree on the names of the modes
 * and on `BY_CLOCK`. Events go another way: the dialog lays its form over the record with
 * `editedEvent`, and deleting is left to `deleteEvent`.
 */
import "./story-time.css";
import { area, btn, icon, input, note, select, submitButton } from "../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../kit/html";
import { newId } from "../../kit/ids";
import { isCalendarDate } from "../../kit/local-time";
import { dialogActions } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { fieldGroup, toolForm } from "../app/form-fields";
import { draftChanges } from "../app/forms";
import type { Action, FormWriter, Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { openRecordDialog } from "../editors/record-dialog";
import { requireRecord } from "../editors/require-record";
import type { RpTimelineEvent } from "../model/story-data";
import { formatStoredDate, formatStoryDate } from "../model/story-day";
import { newEvent, noteTimeCorrection } from "../model/timeline";
import { BY_CLOCK, clockOf, DATE_MODES, modeOf, phaseChoices } from "./date-modes";
import { timeCard } from "./time-card";
import { deleteEvent } from "./timeline-event";
import { editedEvent } from "./timeline-records";

function storyTimeScreen(app: RpChatApp): Markup {
  const { date, timeline } = app.model.data;
  const phase = app.model.phase();
  return html`
    ${timeCard("CURRENT STORY TIME", formatStoryDate(date) || "Date unknown", phase)}
    ${toolForm("date", dateFields(app))}
    <section class="tool-section">
      <div class="section-heading">
        <h2>Story timeline (optional)</h2>
        ${btn("add-key-event", html`${icon("plus")} Add timeline event`)}
      </div>
      <p class="muted">Add key events to keep track of important moments in this RP.</p>
      ${
        timeline.length > 0
          ? html`<ol class="key-events">${timeline.map(keyEvent)}</ol>`
          : html`<p>No timeline events yet.</p>`
      }
    </section>
  `;
}

/**
 * The fields that aren't needed for the chosen calendar or kind of time are hidden. They keep what was typed in them.
 */
function dateFields(app: RpChatApp): Markup {
  const { date } = app.model.data;
  const phase = app.model.phase();
  const era = date.era ?? "";
  // The era is stored as one text for both calendars. One that `isCalendarDate` accepts fills the
  // date field, and anything else, such as "14 Moonfall", fills the custom field, so the other one
  // starts empty.
  const [day, custom] = isCalendarDate(era) ? [era, ""] : ["", era];
  // The phase is one text as well. If `clockOf` finds a clock time in it, the select shows
  // `BY_CLOCK` and the time goes into a field of its own.
  const clock = clockOf(phase);
  // The draft is spread last, so what the member has just chosen but not saved decides which
  // fields are visible. With the stored values alone, choosing another mode wouldn't reveal its
  // field.
  const chosen = { mode: modeOf(date), phase: clock ? BY_CLOCK : phase, ...draftChanges(app, "date") };
  // These names must be the same as the keys by which `writeStoryTime` picks the era.
  const isDay = chosen.mode === "Set a date";
  const isCustom = chosen.mode === "Custom calendar";
  const isClock = chosen.phase === BY_CLOCK;
  // A field is required only while it is visible. Browsers also check required fields that are
  // hidden, and would block the form without being able to show the member why.
  const dateAnswer = html`
    ${select("mode", "When does this story happen?", DATE_MODES, modeOf(date))}
    ${showIf(isDay, input("day", "Date", day, "date", { required: isDay }))}
    ${showIf(
      isCustom,
      input("custom", "Custom calendar date or era", custom, "text", {
        required: isCustom,
        placeholder: "e.g. 14 Moonfall, Year 1023 of the Silver Era",
      }),
    )}
  `;
  const timeAnswer = html`
    ${select("phase", "Time or phase · optional", phaseChoices(phase), clock ? BY_CLOCK : phase)}
    ${showIf(
      isClock,
      input("clock", "Story time (hours and minutes)", clock, "time", {
        required: isClock,
        "aria-label": "Story time in hours and minutes",
      }),
    )}
  `;
  return html`
    ${fieldGroup("Story date", dateAnswer)}
    ${fieldGroup("Story time", timeAnswer)}
    ${note(
      "The date and time help keep track of the story. You can change them anytime without editing previous messages.",
    )}
  `;
}

/**
 * Hides a wrapper around the field instead of leaving the field out, so it remains part of the
 * form and its value is still submitted. `writeStoryTime` has to ignore what isn't needed.
 */
const showIf = (isNeeded: boolean, field: Markup): Markup =>
  html`<div ${attributes({ hidden: !isNeeded })}>${field}</div>`;

/**
 * Takes the full values and not the changes, because the date is replaced as a whole: a field that
 * was left alone must be written again or it would be lost.
 */
const writeStoryTime: FormWriter = ({ model }, { mode = "", day, custom, phase: choice = "", clock = "" }) => {
  const before = model.data.date;
  // With `BY_CLOCK` chosen and "21:30" typed, the phase is "21:30". With "Evening" chosen it is
  // "Evening", even if the hidden clock field still holds a time.
  const phase = choice === BY_CLOCK ? clock : choice;
  const committed = model.rp.turns.filter(({ committedVariantId }) => committedVariantId !== null);
  // Both the day and the custom era may be filled in, but just the one that belongs to the mode
  // counts. A mode other than these two gives undefined, so the former era is dropped.
  const era = { "Set a date": day, "Custom calendar": custom }[mode];
  // The stored accuracy belongs to the former time.
  const accuracy = phase === before.phase ? before.accuracy : undefined;
  // Marks the time as set by hand and records how many turns were committed by then: of five
  // turns, two of which have null as `committedVariantId`, three count.
  model.set("date", { mode, era, phase, accuracy, manualPhase: true, manualAfterTurns: committed.length });
  // Runs after the new date is set, since it gets the changed data along with the date from
  // before.
  noteTimeCorrection(model.data, before);
};

const keyEvent = ({ id, title, date, text }: RpTimelineEvent): Markup =>
  html`<li data-key="${id}">
    <div>
      <small>${formatStoredDate(date) || "Story event"}</small>
      <strong>${title}</strong>
      ${text && html`<p>${text}</p>`}
    </div>
    ${btn(`edit-key-event:${id}`, icon("dots"), "icon-button", { "aria-label": `Edit ${title}` })}
  </li>`;

/** A short form for an event. The timeline's own screen has all of its fields. */
function keyEventDialog(app: RpChatApp, event?: RpTimelineEvent): void {
  // A new event gets its id when the dialog opens, so the record and the draft key for the time
  // after saving refer to the same id.
  const record = event ?? { id: newId() };
  // The id of a new event differs each time the dialog opens, so a draft kept under it couldn't be
  // found again. It is kept under "key-event new" until the event is saved, and from then on under
  // the key that editing uses.
  const draftKeyOnceSaved = `key-event ${record.id}`;
  openRecordDialog<RpTimelineEvent>(app, {
    title: event ? "Edit timeline event" : "Add timeline event",
    draftKey: event ? draftKeyOnceSaved : "key-event new",
    draftKeyOnceSaved,
    record,
    rows: ({ timeline }) => timeline,
    // The record of a new event has nothing but an id, hence the empty defaults.
    formOf: (_data, { title = "", date = "", text = "" }) => ({ title, date, text }),
    body: ({ title, date, text }) =>
      html`
        ${input("title", "Event title", title, "text", {
          required: true,
          pattern: ".*\\S.*",
          title: "Give the event a title.",
        })}
        ${input("date", "Story date or era", date)}
        ${area("text", "Details (optional)", text)}
        ${dialogActions(
          event && btn(`delete-key-event:${event.id}`, "Delete event", "danger"),
          btn("close-dialog", "Cancel"),
          submitButton("Save event"),
        )}
      `,
    // Three layers: `newEvent` supplies the fields that a new record lacks, the row's own values
    // replace them, and the form's changed texts come last. Fields that this short form doesn't
    // show, such as the phase and type, are thus kept from the row.
    recordFromForm: (_data, row, form) => editedEvent({ ...newEvent(row.id), ...row }, form),
    saved: app.model.texts.saved,
  });
}

const editKeyEvent: Action = (app, args) => keyEventDialog(app, requireRecord(app.model.data.timeline, wholeId(args)));

/**
 * Deleting passes a callback that does nothing, because the list is on this very screen and there
 * is no other place to go to.
 */
export const storyTime: Tool = {
  route: "date",
  title: "Date & Timeline",
  subtitle: "Manage your story date, time and calendar.",
  parent: "group/story",
  icon: "date_timeline",
  screen: storyTimeScreen,
  forms: { date: writeStoryTime },
  actions: {
    "add-key-event": (app) => keyEventDialog(app),
    "edit-key-event": editKeyEvent,
    "delete-key-event": (app, args) => deleteEvent(app, wholeId(args), () => {}),
  },
};
