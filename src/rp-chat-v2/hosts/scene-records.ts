/*
 * Turns the story's stored data into one scene record, and writes corrected fields, events,
 * threads and bookmarks back into the same data object. One table pairs a reader with a writer for
 * each correctable field: `sceneIn` goes through the readers and `correctScene` through the
 * writers. `mergeSceneEdit` stands between them: it compares the scene as opened with the scene as
 * it is now and returns merged changes without touching the story. The functions that save change
 * the `data` they are given and return nothing.
 */
import { isUuid } from "../../kit/ids";
import { isCalendarDate } from "../../kit/local-time";
import { type Fields, isRecord, looseTextOf, recordOf, textOf } from "../../kit/read";
import { categoryIndex } from "../model/categories";
import { currentPersona } from "../model/persona";
import { withIds } from "../model/rows";
import type { RpData, StoryText } from "../model/story-data";
import { formatStoryDate, storedDate } from "../model/story-day";
import { refuseRepeated, threadsOf } from "../model/threads";
import { noteTimeCorrection, whenOf } from "../model/timeline";
import type { RpTurnBundle } from "../model/types";
import type { SceneLocation } from "../modules/scene-manager/dialogs";
import type { SceneField } from "../modules/scene-manager/fields";
import type { SceneEvent, ScenePresence, SceneRecord, SceneThread } from "../modules/scene-manager/records";
import { mergeEdit } from "./merge-edits";
import { identityOf, peopleOf } from "./people";

/** Turns the story's current scene into what the Scene Manager shows, and the member's changes back into the story. */

export const CURRENT_SCENE = "current-scene";

interface FieldAccess {
  read(data: RpData): string | undefined;
  write(data: RpData, text: string, committedTurns: number): void;
}

const textField = (name: StoryText): FieldAccess => ({
  read: (data) => data[name],
  write(data, text) {
    data[name] = text;
  },
});

/** Where the story keeps each field of the scene that can be corrected. A field without a row doesn't compile. */
const SCENE_FIELDS: Record<SceneField | "clockAccuracy" | "status", FieldAccess> = {
  title: textField("sceneTitle"),
  locationId: textField("locationId"),
  locationLabel: textField("location"),
  storyDate: {
    read: ({ date }) => formatStoryDate(date),
    write(data, text) {
      // Text that comes back just as `read` shows it leaves the date alone. Otherwise mode and era
      // would be derived again from the formatted text.
      if (text === formatStoryDate(data.date)) return;
      const era = storedDate(text);
      // The mode follows from the era: none gives "Unknown", a calendar date gives "Set a date",
      // and other words, such as the name of an invented month, give "Custom calendar".
      const mode = era === "" ? "Unknown" : isCalendarDate(era) ? "Set a date" : "Custom calendar";
      data.date = { ...data.date, mode, era };
    },
  },
  storyTime: {
    read: ({ date }) => date.phase,
    write(data, phase, committedTurns) {
      // A corrected phase drops the stored clock time, which belonged to the phase before. The
      // count of committed turns is kept with it, to mark when the correction was made.
      data.date = { ...data.date, phase, storyTime: "", manualPhase: true, manualAfterTurns: committedTurns };
    },
  },
  clockAccuracy: {
    read: ({ date }) => date.accuracy,
    write(data, accuracy) {
      data.date = { ...data.date, accuracy };
    },
  },
  environment: textField("sceneEnvironment"),
  description: textField("scenario"),
  notes: textField("sceneNotes"),
  status: textField("sceneStatus"),
};
/**
 * `Object.hasOwn` refuses inherited names such as "constructor", which the `in` operator would
 * accept and which have no writer.
 */
const isSceneField = (name: string): name is keyof typeof SCENE_FIELDS => Object.hasOwn(SCENE_FIELDS, name);

interface SceneContext {
  rpId: string;
  /** Whether a character is in the scene. Undefined if the story doesn't say. */
  isPresent(character: Fields): boolean | undefined;
}

export function sceneIn(data: RpData, { rpId, isPresent }: SceneContext): Fields {
  const images = new Map(peopleOf(data).map(({ id, image }) => [id, image]));
  // Keeps three cases apart: a character about whom the story says nothing is "unknown", not
  // "off_screen".
  const presence = (person: Fields): ScenePresence => {
    const isThere = isPresent(person);
    return isThere === undefined ? "unknown" : isThere ? "present" : "off_screen";
  };
  // The row is spread first, so the values worked out here replace fields of the same name in it.
  const person = (row: Fields & { id: string }) => ({
    ...row,
    identityId: identityOf(row),
    portrait: images.get(row.id),
    presence: presence(row),
    evidence: "",
  });
  // A timeline row flagged as a scene event appears twice: among the events, and in the history
  // with all other timeline rows. Checkpoints follow after the timeline there, without sorting by
  // time. The persona comes first in the cast.
  return {
    id: data.currentSceneId || CURRENT_SCENE,
    rpId,
    revision: data.sceneRevision ?? 0,
    ...Object.fromEntries(Object.entries(SCENE_FIELDS).map(([name, { read }]) => [name, read(data)])),
    locks: data.sceneLocks,
    cast: [{ ...person({ ...currentPersona(data) }), kind: "persona" }, ...data.cast.map(person)],
    threads: threadsIn(data),
    events: data.timeline
      .filter(({ sceneEvent }) => sceneEvent)
      .map((row) => ({ ...row, text: row.text || row.title, status: row.status ?? "ongoing" })),
    history: [
      ...data.timeline.map((row) => ({
        ...row,
        title: row.title || "Story event",
        note: row.text,
        storyTime: textOf(row.storyTime) || whenOf(row),
        kind: row.kind ?? "transition",
      })),
      ...data.checkpoints,
    ].map((row) => ({ ...row, branchId: branchOf(recordOf(row).branchId) })),
  };
}

/**
 * Events and checkpoints have the id of their story as their branch. Those of a copy can have the original's id, and
 * are part of the copy's past. So every such id is the main branch.
 */
const branchOf = (branch: unknown): string =>
  !textOf(branch) || isUuid(branch) || OFFLINE_STORY.test(textOf(branch)) ? "main" : textOf(branch);

/** The ids of stories that are kept in the browser. */
const OFFLINE_STORY = /^(preview|restored|imported)[-:]/;

/**
 * The defaults stand before the spread, so a thread that has its own id or status keeps it. The id
 * made from the title stays the same from one reading to the next, as long as the title does.
 */
const threadsIn = ({ threads, sceneThreads }: Pick<RpData, "threads" | "sceneThreads">) =>
  withIds(
    threadsOf(threads, sceneThreads).map((thread) => ({
      id: `thread-${hashOf(thread.title)}`,
      status: "open",
      kind: "other",
      locked: false,
      evidence: "",
      ...thread,
    })),
  );

/** 32-bit FNV-1a. Makes an id for threads that were only written as a line of text. */
function hashOf(title: string): string {
  // `Math.imul` multiplies within 32 bits, where plain multiplication would lose low digits. `>>>
  // 0` makes the result unsigned, so the id has no minus sign. Other constants would give existing
  // title-only threads new ids.
  let hash = 2166136261;
  for (const character of title) hash = Math.imul(hash ^ character.charCodeAt(0), 16777619) >>> 0;
  return hash.toString(36);
}

/**
 * Scenes come first, then the World Bible's locations. Rows without a name and archived locations
 * are left out. A place that is in both lists is listed twice.
 */
export const locationsIn = ({ scenes, bible }: Pick<RpData, "scenes" | "bible">): SceneLocation[] => [
  ...scenes.flatMap(({ id, name }) => (looseTextOf(id) && name ? [{ id: looseTextOf(id), name }] : [])),
  ...(bible[categoryIndex("locations")] ?? []).flatMap(({ id, title, archived }) =>
    archived || !title ? [] : [{ id, name: title }],
  ),
];

const CHANGED = "Scene changed. Reopen it before saving.";

/** Merges the changes of a request into the scene as it is `now`. Fails if another device has changed the same. */
export function mergeSceneEdit(
  { opened, changes, thread }: Fields & { opened: SceneRecord },
  now: SceneRecord,
): Fields {
  // A request with field changes ends here, so a thread sent along with them is not merged.
  if (isRecord(changes)) {
    // Narrows a scene to the fields that the request changes. A different field changed elsewhere
    // then can't cause a conflict.
    const among = (scene: SceneRecord) =>
      Object.fromEntries(Object.keys(changes).map((name) => [name, recordOf({ ...scene })[name]]));
    const merged = mergeEdit(among(opened), changes, among(now), CHANGED);
    return { changes: merged };
  }
  if (!isRecord(thread)) return {};
  // Undefined for a thread that this scene doesn't have, as when it is new or has been removed
  // since.
  const own = ({ threads }: SceneRecord): Fields | undefined => {
    const found = threads.find(({ id }) => id === thread.id);
    return found && { ...found };
  };
  return { thread: mergeEdit(own(opened), thread, own(now), CHANGED) };
}

export function correctScene(data: RpData, { changes, locks }: Fields, committedTurns: number): void {
  // The writers replace `data.date` instead of changing it, so this still holds the date from
  // before the loop when `noteTimeCorrection` gets it.
  const { date } = data;
  for (const [name, value] of Object.entries(recordOf(changes))) {
    if (!isSceneField(name)) throw new Error("Unsupported scene field.");
    SCENE_FIELDS[name].write(data, textOf(value), committedTurns);
  }
  noteTimeCorrection(data, date);
  // Locks that the request doesn't name stay as they are. To unlock a field, the request has to
  // send false for it.
  data.sceneLocks = { ...data.sceneLocks, ...(recordOf(locks) as Record<string, boolean>) };
}

export function addSceneEvent(data: RpData, event: SceneEvent, branchId: string): void {
  const before = data.timeline.find(({ id }) => id === event.id);
  // The order of the spreads matters: fields that only the stored row has survive, the event's
  // values replace the others, and the values below win over both. An automatic event thus becomes
  // manual once it is edited.
  const row = {
    ...before,
    ...event,
    title: event.text,
    sceneEvent: true,
    sceneId: data.currentSceneId || CURRENT_SCENE,
    branchId,
    source: "manual" as const,
  };
  data.timeline = before ? data.timeline.map((each) => (each === before ? row : each)) : [...data.timeline, row];
}

export function saveThread(data: RpData, thread: SceneThread): void {
  // Starts from the threads as shown, so those that were only a line of text become full rows with
  // an id when any thread is saved.
  const rows = threadsIn(data);
  const before = rows.find(({ id }) => id === thread.id);
  const saved = before ? rows.map((each) => (each === before ? { ...each, ...thread } : each)) : [...rows, thread];
  const sceneThreads = saved.map((each) => ({ ...each, title: textOf(each.title) }));
  const threads = sceneThreads.map(({ title }) => title).join("\n");
  // Comes before the assignment, so a refusal leaves both forms of the threads, the rows and the
  // lines of titles, as they were and in step.
  refuseRepeated(data.threads, threads);
  Object.assign(data, { sceneThreads, threads });
}

export function bookmarkScene(data: RpData, checkpoint: SceneRecord["history"][number], rp: RpTurnBundle): void {
  if (data.checkpoints.some(({ id }) => id === checkpoint.id)) throw new Error("Bookmark already exists.");
  // Passes over turns at the end that display no variant: if the last of five has none, the
  // bookmark points to the fourth. If no turn has one, both ids are null.
  const last = rp.turns.findLast(({ displayedVariantId }) => displayedVariantId !== null);
  data.checkpoints = [
    ...data.checkpoints,
    {
      ...checkpoint,
      branchId: rp.id,
      rpId: rp.id,
      turnId: last?.id ?? null,
      variantId: last?.displayedVariantId ?? null,
      rpRevision: rp.revision,
      kind: "checkpoint",
    },
  ];
}
