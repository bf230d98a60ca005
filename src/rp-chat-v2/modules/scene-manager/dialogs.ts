/*
 * Builds the forms with which a member corrects the current scene, and turns the answers into a
 * changed scene plus the request that saves it. For each dialog, `body` draws the form and
 * `correct` reads the submitted values and returns a `Correction`. Changes to texts, time or
 * status go through `patchCorrection`, while events, threads and bookmarks are put into a copied
 * list. Nothing is sent from here: the mounted module calls `correct` and hands the request to the
 * host. The location, event, thread and bookmark dialogs throw if an answer they need is empty or
 * unknown.
 */
import { html, type Markup } from "../../../kit/html";
import type { Fields } from "../../../kit/read";
import { type Choices, choicesOf } from "../frame/choice";
import { type EditorField, editorField, fieldLock } from "../frame/field";
import type { FieldValues } from "../frame/field-values";
import { isDrawnInStory } from "../frame/story-or-standalone";
import { rowOf, type SceneField } from "./fields";
import {
  applySceneCorrection,
  newSceneId,
  type SceneEvent,
  type SceneHistoryEntry,
  type SceneRecord,
  type SceneThread,
  THREAD_KINDS,
  THREAD_STATUSES,
  whenOf,
} from "./records";

/** The dialogs that correct a scene: what each asks, and how the answers change the scene. */

export interface SceneLocation {
  id: string;
  name: string;
}

/** The corrected scene, and the request to save it. `callback` is the host's function that receives the request. */
export interface Correction {
  callback: "onSaveManualPatch" | "onSaveEvent" | "onSaveThread" | "onSaveBookmark";
  /**
   * Becomes the shown scene once the host has accepted the request, unless the host answers with a
   * scene of its own.
   */
  scene: SceneRecord;
  /**
   * Holds only what is special to this correction. The ids, the expected revision and the opened
   * scene are added when it is saved.
   */
  request: Fields;
  /**
   * Shown after a save if the host's answer has no message.
   */
  notice: string;
}

/**
 * `correct` must not change the scene it is given or have other effects: one save can call it
 * twice, once with the values first seen and once with those submitted.
 */
export interface SceneDialog {
  /**
   * Tells the dialogs apart, such as `field:title` and `thread:t1`, so that two of them don't
   * share a key.
   */
  key: string;
  title: string;
  text: string;
  button: string;
  body(scene: SceneRecord): Markup;
  correct(scene: SceneRecord, values: FieldValues): Correction;
}

const dialogField = (field: Omit<EditorField, "id">): Markup => editorField({ ...field, id: `sn-field-${field.name}` });

/**
 * The value "yes" must stay the same as the one that `isLocked` looks for.
 */
const lock = (text: string, isLocked: boolean): Markup => fieldLock({ name: "locked", value: "yes", isLocked, text });

const PRECISIONS: Choices = [
  ["exact", "Exact"],
  ["approximate", "Approximate"],
  ["unknown", "Unknown"],
];

/**
 * Form values are lists of texts, of which only the first counts here. A field that isn't in the
 * form reads as an empty text, just like one left blank, so `whenIn` has to check for absence
 * itself.
 */
const textIn = (values: FieldValues, name: string): string => values[name]?.[0]?.trim() ?? "";
/**
 * Without a "yes" in the list, including when the form has no lock at all, the answer is false.
 */
const isLocked = (values: FieldValues): boolean => values.locked?.includes("yes") === true;

/**
 * The same changes and locks go to the local scene and to the host, so both start from one set of
 * values. A field named in neither keeps its text and its lock.
 */
const patchCorrection = (scene: SceneRecord, changes: Fields, locks: Fields): Correction => ({
  callback: "onSaveManualPatch",
  scene: applySceneCorrection(scene, changes, locks),
  request: { changes, locks, origin: "manual_correction" },
  notice: "Scene correction saved for this RP.",
});

/** A story stores its date and its time of day apart. On a page of its own, the module has one text for both. */
const whenFields = (
  { storyDate, storyTime, clockAccuracy }: SceneRecord,
  timeLabel = rowOf("storyTime").label,
  precisionLabel = "Time precision",
): Markup => {
  // In a story both inputs are drawn under these fixed labels, and `timeLabel` isn't used. On a
  // page of its own only the time is drawn, with `timeLabel` in place of the label here.
  const date = { name: "storyDate", label: "Date", value: storyDate };
  const time = { name: "storyTime", label: "Time or phase", value: storyTime };
  return html`
    ${
      isDrawnInStory()
        ? html`
          ${dialogField({ ...date, control: { placeholder: "May 22, 2024, or any date in your world" } })}
          ${dialogField({ ...time, control: { placeholder: "Evening, 21:30…" } })}
        `
        : dialogField({ ...time, label: timeLabel, required: true })
    }
    ${dialogField({ name: "clockAccuracy", label: precisionLabel, value: clockAccuracy, as: PRECISIONS })}
  `;
};

/** Those of the three values for which the form has a field. */
const whenIn = (values: FieldValues): Fields =>
  Object.fromEntries(
    ["storyDate", "storyTime", "clockAccuracy"]
      .filter((name) => values[name] !== undefined)
      .map((name) => [name, textIn(values, name)]),
  );

/**
 * "storyTime" is the one field whose form has more than one text: it also asks for the precision
 * and, in a story, the date.
 */
export const fieldDialog = (field: SceneField): SceneDialog => {
  const { label, isLong } = rowOf(field);
  return {
    key: `field:${field}`,
    title: `Correct ${label}`,
    text: "Manual changes are authoritative. Later VESK updates respect field locks.",
    button: "Save correction",
    // Short texts are required, whereas long ones get a text area and may be saved empty. The lock
    // starts as it is in the scene, so saving without touching it leaves it unchanged.
    body: (scene) => html`
      ${
        field === "storyTime"
          ? whenFields(scene)
          : dialogField({
              name: field,
              label,
              value: scene[field],
              ...(isLong ? { as: "area" } : { required: true }),
            })
      }
      ${lock("Lock this field against automatic changes", scene.locks[field])}
    `,
    // For "storyTime" in a story this gives, for example, changes to `storyDate`, `storyTime` and
    // `clockAccuracy`, and one tick locks date and time together. On a page of its own there is no
    // date input, so neither the date nor its lock is sent and both stay as they are. For other
    // short or long texts `whenIn` adds nothing, because their form has none of its three inputs.
    correct: (scene, values) =>
      patchCorrection(
        scene,
        {
          [field]: textIn(values, field),
          ...whenIn(values),
          // A typed location isn't one of the story's known places.
          ...(field === "locationLabel" && { locationId: "" }),
        },
        { [field]: isLocked(values), ...(values.storyDate && { storyDate: isLocked(values) }) },
      ),
  };
};

/**
 * The list is fixed when the dialog is made, so the form and the check in `correct` use the same
 * locations.
 */
export const locationDialog = (locations: readonly SceneLocation[]): SceneDialog => ({
  key: "location",
  title: "Correct current location",
  text: "A manual scene correction. This does not write actions for your Persona.",
  button: "Save location correction",
  // The first location is preselected, not the current one, and the lock starts unticked whatever
  // the scene has.
  body: () =>
    html`${dialogField({
      name: "locationId",
      label: "Choose existing location",
      value: locations[0]?.id ?? "",
      as: locations.map(({ id, name }) => [id, name]),
    })}${lock("Lock location until manually changed", false)}`,
  correct(scene, values) {
    // Both sides are trimmed, because `textIn` trims the submitted id: a location with the id "
    // pier " is still found by "pier".
    const chosen = locations.find(({ id }) => id.trim() === textIn(values, "locationId"));
    // Also reached when the list is empty or the chosen location has no name, since an id without
    // a label would leave the scene with no location to show.
    if (!chosen?.name) throw new Error("Choose an established location.");
    // Id and label describe one place, so they are locked or unlocked together. With only one of
    // them locked, an automatic change could make them disagree.
    const locked = isLocked(values);
    return patchCorrection(
      scene,
      { locationId: chosen.id, locationLabel: chosen.name },
      { locationLabel: locked, locationId: locked },
    );
  },
});

/**
 * Has no lock in its form and sends no locks, so a time that is locked stays locked and one that
 * isn't stays open to automatic changes.
 */
export const timeDialog: SceneDialog = {
  key: "time",
  title: "Correct story time",
  text: "Change story time based on the RP; no automatic minutes per message.",
  button: "Save time correction",
  body: (scene) => whenFields(scene, "Established story date and time", "Precision"),
  correct: (scene, values) => patchCorrection(scene, whenIn(values), {}),
};

export const eventDialog: SceneDialog = {
  key: "event",
  title: "Add scene event",
  text: "Manually record what has already happened or is ongoing; never invent Persona behaviour.",
  button: "Add event",
  body: () => dialogField({ name: "text", label: "Event description", value: "", as: "area" }),
  // Works on a copy of the event list and leaves the scene's locks and `origin` alone, unlike the
  // corrections made through `patchCorrection`.
  correct(scene, values) {
    const text = textIn(values, "text");
    // The text is already trimmed, so one of spaces alone is refused too.
    if (!text) throw new Error("Please enter the event.");
    const event: SceneEvent = {
      id: newSceneId("manual-event"),
      text,
      status: "ongoing",
      evidence: "User-entered",
      source: "manual",
    };
    return {
      callback: "onSaveEvent",
      scene: { ...scene, events: [...scene.events, event] },
      request: { event, origin: "manual_correction" },
      notice: "Event added for this RP.",
    };
  },
};

/** The dialog for a thread, or for a new one if the id is empty. */
export const threadDialog = (id: string): SceneDialog => {
  // Looks the thread up anew in the scene it is given, since the scene can be replaced while the
  // dialog is open.
  const threadIn = ({ threads }: SceneRecord) => (id ? threads.find((thread) => thread.id === id) : undefined);
  return {
    key: id ? `thread:${id}` : "thread",
    title: id ? "Correct story thread" : "Add open thread",
    text: "Automatic canon tracking continues independently; manual corrections are authoritative.",
    button: "Save thread",
    // A new thread is offered as an open, unlocked conversation.
    body(scene) {
      const thread = threadIn(scene);
      return html`${dialogField({ name: "title", label: "Thread", value: thread?.title ?? "", as: "area" })}
        ${dialogField({ name: "kind", label: "Type", value: thread?.kind ?? "conversation", as: choicesOf(THREAD_KINDS) })}
        ${dialogField({ name: "status", label: "Status", value: thread?.status ?? "open", as: choicesOf(THREAD_STATUSES) })}
        ${lock("Lock this thread's state", thread?.locked === true)}`;
    },
    correct(scene, values) {
      // Lists show a thread on one line, so its title has no line breaks.
      const title = textIn(values, "title").replace(/\s+/g, " ");
      // Tested after the line breaks are replaced and the ends are trimmed, so "\n " counts as
      // empty.
      if (!title) throw new Error("Please enter a thread.");
      // If the scene no longer has a thread with this id, `before` is undefined: the answers are
      // then saved as a new thread with a new id.
      const before = threadIn(scene);
      const thread: SceneThread = {
        id: before?.id ?? newSceneId("thread"),
        title,
        kind: THREAD_KINDS.find((kind) => kind === textIn(values, "kind")) ?? "other",
        status: THREAD_STATUSES.find((status) => status === textIn(values, "status")) ?? "open",
        locked: isLocked(values),
        evidence: before?.evidence || "Manual entry",
      };
      // A known thread is replaced in place, which keeps the order of the list; a new one goes to
      // the end.
      const threads = before
        ? scene.threads.map((each) => (each.id === thread.id ? thread : each))
        : [...scene.threads, thread];
      return {
        callback: "onSaveThread",
        scene: { ...scene, threads },
        request: { thread, origin: "manual_correction" },
        notice: "Thread saved for this RP.",
      };
    },
  };
};

/**
 * Records the moment without changing the scene's texts or status: only `history` grows.
 */
export const bookmarkDialog: SceneDialog = {
  key: "bookmark",
  title: "Name a checkpoint",
  text: "Bookmark this scene. Viewing it later will not restore or change RP history.",
  button: "Save bookmark",
  body: () =>
    html`
      ${dialogField({ name: "title", label: "Checkpoint name", value: "", required: true })}
      ${dialogField({ name: "note", label: "Notes", value: "", as: "area" })}
    `,
  correct(scene, values) {
    const title = textIn(values, "title");
    if (!title) throw new Error("Give the bookmark a name.");
    // Time and place are copied as texts, so later corrections of the scene don't alter the
    // bookmark. With the date "May 22" and the time "21:30", its time reads "May 22 · 21:30". It
    // carries the scene's branch, by which the history is filtered.
    const checkpoint: SceneHistoryEntry = {
      id: newSceneId("bookmark"),
      title,
      storyTime: whenOf(scene),
      location: scene.locationLabel,
      kind: "checkpoint",
      branchId: scene.branchId,
      note: textIn(values, "note"),
      source: "manual",
      evidence: "",
    };
    return {
      callback: "onSaveBookmark",
      scene: { ...scene, history: [...scene.history, checkpoint] },
      request: { checkpoint },
      notice: "Bookmark added; no RP rewind occurred.",
    };
  },
};

/**
 * Asks for no input; submitting it is the confirmation.
 */
export const endDialog: SceneDialog = {
  key: "end",
  title: "End current scene?",
  text: "This is a deliberate manual action. It does not start another scene or move your Persona.",
  button: "End scene",
  body: () =>
    html`<p>VESK normally detects scene transitions automatically. Use this only when correcting the story state.</p>`,
  // The notice has to come after the spread, or the general one of `patchCorrection` would be
  // shown.
  correct: (scene) => ({
    ...patchCorrection(scene, { status: "ended" }, {}),
    notice: "Scene marked ended for this RP.",
  }),
};
