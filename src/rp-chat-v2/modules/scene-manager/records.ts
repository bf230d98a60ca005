/*
 * Turns whatever a host or a story hands over into a complete `SceneRecord`, and changes such
 * records by two different rules. `normalizeScene` comes first on both ways:
 * `applySceneCorrection` then applies a member's changes regardless of locks, while
 * `applyVeskSceneUpdate` skips locked fields and reports them. The functions return new objects
 * and keep no state, so callers have to store the result. Smaller functions merge the cast, count
 * and filter rows, and build update requests.
 */
import { pictureAddress } from "../../../kit/address";
import { foldText } from "../../../kit/fold";
import { type Fields, oneOf, recordOf, recordsOf } from "../../../kit/read";
import { FIELD_KEYS, type SceneField } from "./fields";

/** Reads the current scene of a story from incomplete records, and has the rules for changing it. */

export const SCENE_CATEGORY = "current_scene";
/**
 * These lists serve twice: the types are derived from them, and values read at run time are
 * checked against them. A value added here is therefore accepted by both.
 */
export const PRESENCE = ["present", "off_screen", "unknown"] as const;
const ACCURACIES = ["exact", "approximate", "unknown"] as const;
const SCENE_STATUSES = ["active", "ended"] as const;
export const THREAD_STATUSES = ["open", "resolved", "abandoned"] as const;
export const THREAD_KINDS = ["conversation", "promise", "plan", "mystery", "other"] as const;
const EVENT_STATUSES = ["ongoing", "completed"] as const;
const HISTORY_KINDS = ["transition", "checkpoint", "time_skip", "manual_note"] as const;
/**
 * Other modes are refused by `sceneRequest` instead of being replaced by a default.
 */
const MODES = ["update_missing", "update_latest", "rebuild_category"] as const;

export type ScenePresence = (typeof PRESENCE)[number];
export type ClockAccuracy = (typeof ACCURACIES)[number];
export type RebuildMode = (typeof MODES)[number];

export interface CharacterIdentity {
  identityId: string;
  name: string;
  role: string;
  kind: "persona" | "character";
  portrait: string;
  presence: ScenePresence;
  evidence: string;
}

export interface SceneThread {
  id: string;
  title: string;
  status: (typeof THREAD_STATUSES)[number];
  kind: (typeof THREAD_KINDS)[number];
  locked: boolean;
  evidence: string;
}

export interface SceneEvent {
  id: string;
  text: string;
  status: (typeof EVENT_STATUSES)[number];
  evidence: string;
  source: string;
}

export interface SceneHistoryEntry {
  id: string;
  title: string;
  location: string;
  storyTime: string;
  note: string;
  kind: (typeof HISTORY_KINDS)[number];
  evidence: string;
  branchId: string;
  source: string;
}

/**
 * Each text of `SCENE_FIELDS` is a string here, and an empty one means that the scene has none.
 */
export interface SceneRecord extends Record<SceneField, string> {
  id: string;
  rpId: string;
  /**
   * The host's revision of the scene. It is sent back with each change, so that the host can refuse one that is based
   * on an older scene.
   */
  revision: unknown;
  branchId: string;
  clockAccuracy: ClockAccuracy;
  status: (typeof SCENE_STATUSES)[number];
  /**
   * Only the texts have locks; `clockAccuracy` and `status` have none.
   */
  locks: Record<SceneField, boolean>;
  /**
   * Becomes "manual" with the first correction by a member, and an automatic update doesn't set it
   * back.
   */
  origin: "manual" | "accepted_canon";
  updatedAt: string;
  cast: CharacterIdentity[];
  threads: SceneThread[];
  events: SceneEvent[];
  history: SceneHistoryEntry[];
}

/**
 * Null, undefined and blank texts give `otherwise`, but 0 gives "0": `text(" t ")` is "t" and
 * `text("  ", "main")` is "main".
 */
const text = (value: unknown, otherwise = ""): string => String(value ?? "").trim() || otherwise;

/** Date and time as one text. */
export const whenOf = ({ storyDate, storyTime }: Pick<SceneRecord, "storyDate" | "storyTime">): string =>
  [storyDate, storyTime].filter(Boolean).join(" · ");

export const normalizePresence = (value: unknown): ScenePresence => oneOf(PRESENCE, value, "unknown");

/**
 * Embedded pictures must be base64 of one of these four types; an address of another kind is left
 * to `pictureAddress`.
 */
const PICTURE = /^(data:image\/(png|jpeg|webp|gif);base64,[a-z\d+/=]+$|blob:)/i;
const OWN_PICTURE = /^(\.\/)?assets\/[\w./-]+$/;

/** The address of a picture from the device, the app or the web. Without a safe one, the person's initial is shown. */
function portraitOf(value: unknown): string {
  // The pattern for own pictures allows dots and slashes, so "./assets/../secret.png" would match
  // it. The separate test for ".." keeps such a path from leaving the folder.
  const address = text(value);
  const isHere = PICTURE.test(address) || (OWN_PICTURE.test(address) && !address.includes(".."));
  return isHere ? address : pictureAddress(address);
}

/** Merges the rows of each person. Later rows only fill in what the first one lacks. */
export function distinctCast(rows: unknown = []): CharacterIdentity[] {
  // A map keeps the place of a key that is set again, so people stay in the order in which they
  // first appear.
  const people = new Map<string, CharacterIdentity>();
  for (const row of recordsOf(rows)) {
    // `identityId` wins over `id`. A row with neither is dropped, since it couldn't be matched
    // with later rows.
    const identityId = text(row.identityId) || text(row.id);
    if (!identityId) continue;
    const person: CharacterIdentity = {
      identityId,
      name: text(row.name, "Unnamed"),
      role: text(row.role),
      kind: row.kind === "persona" ? "persona" : "character",
      portrait: portraitOf(row.portrait),
      presence: normalizePresence(row.presence),
      evidence: text(row.evidence),
    };
    // With a first row that has no role and the presence "unknown", a second row with "Heir" and
    // "present" supplies both. Name, kind and evidence stay those of the first row.
    const first = people.get(identityId);
    people.set(identityId, {
      ...person,
      ...(first && {
        ...first,
        portrait: first.portrait || person.portrait,
        role: first.role || person.role,
        presence: first.presence === "unknown" ? person.presence : first.presence,
      }),
    });
  }
  return [...people.values()];
}

const rowsOf = <Row>(value: unknown, read: (row: Fields, id: string) => Row): Row[] =>
  recordsOf(Array.isArray(value) ? value : []).flatMap((row) => {
    // A row needs an id, because threads are found and replaced by it. Anything but an array gives
    // an empty list.
    const id = text(row.id);
    return id ? [read(row, id)] : [];
  });

/**
 * Accepts anything, even nothing at all, and fills each gap with a default. Keys that aren't
 * listed here are lost, so a new property of the record has to be read here as well. Only a lock
 * of exactly `true` counts, and a revision of 0 is kept because `??` replaces just null and
 * undefined.
 */
export function normalizeScene(given?: unknown): SceneRecord {
  const scene = recordOf(given);
  const locks = recordOf(scene.locks);
  return {
    id: text(scene.id, "scene-current"),
    rpId: text(scene.rpId, "offline-demo"),
    revision: scene.revision ?? null,
    ...byField((field) => text(scene[field])),
    branchId: text(scene.branchId, "main"),
    clockAccuracy: oneOf(ACCURACIES, scene.clockAccuracy, "unknown"),
    status: oneOf(SCENE_STATUSES, scene.status, "active"),
    locks: byField((field) => locks[field] === true),
    origin: scene.origin === "manual" ? "manual" : "accepted_canon",
    updatedAt: text(scene.updatedAt),
    cast: distinctCast(Array.isArray(scene.cast) ? scene.cast : []),
    threads: rowsOf(scene.threads, (row, id) => ({
      id,
      title: text(row.title),
      status: oneOf(THREAD_STATUSES, row.status, "open"),
      kind: oneOf(THREAD_KINDS, row.kind, "other"),
      locked: row.locked === true,
      evidence: text(row.evidence),
    })),
    events: rowsOf(scene.events, (row, id) => ({
      id,
      text: text(row.text),
      status: oneOf(EVENT_STATUSES, row.status, "ongoing"),
      evidence: text(row.evidence),
      source: text(row.source, "canon"),
    })),
    history: rowsOf(scene.history, (row, id) => ({
      id,
      title: text(row.title),
      location: text(row.location),
      storyTime: text(row.storyTime),
      note: text(row.note),
      kind: oneOf(HISTORY_KINDS, row.kind, "transition"),
      evidence: text(row.evidence),
      branchId: text(row.branchId, "main"),
      source: text(row.source, "accepted_canon"),
    })),
  };
}

/**
 * Goes through `FIELD_KEYS`, so the result has an entry for each field, and a field added to
 * `SCENE_FIELDS` is read, corrected and locked without a change here.
 */
const byField = <Value>(read: (field: SceneField) => Value): Record<SceneField, Value> =>
  Object.fromEntries(FIELD_KEYS.map((field) => [field, read(field)])) as Record<SceneField, Value>;

export function sceneCounts({ cast }: SceneRecord): Record<ScenePresence, number> {
  const counts = { present: 0, off_screen: 0, unknown: 0 };
  // The presence is checked again, since an unlisted one would add a NaN entry instead of being
  // counted as unknown.
  for (const { presence } of cast) counts[normalizePresence(presence)] += 1;
  return counts;
}

/** A member's correction also changes locked fields: locks only stop automatic changes. */
export function applySceneCorrection(given: unknown, patch: Fields = {}, locks: Fields = {}): SceneRecord {
  // A key with an empty text clears its field, while an absent key keeps it, hence the tests with
  // `Object.hasOwn`. An unlisted status or precision keeps the present one: "paused" leaves an
  // active scene active.
  const scene = normalizeScene(given);
  return {
    ...scene,
    ...byField((field) => (Object.hasOwn(patch, field) ? text(patch[field]) : scene[field])),
    locks: byField((field) => (Object.hasOwn(locks, field) ? locks[field] === true : scene.locks[field])),
    clockAccuracy: oneOf(ACCURACIES, patch.clockAccuracy, scene.clockAccuracy),
    status: oneOf(SCENE_STATUSES, patch.status, scene.status),
    origin: "manual",
  };
}

/** Applies changes that the story engine has found. `blocked` lists the fields that were locked. */
export function applyVeskSceneUpdate(
  given: unknown,
  patch: Fields = {},
): { scene: SceneRecord; blocked: SceneField[] } {
  const scene = normalizeScene(given);
  // Keeps only keys that are texts of the scene. With the title locked, a patch of title, notes
  // and status gives the changed fields title and notes: notes is applied, title is reported as
  // blocked, and status is ignored.
  const changed = Object.keys(patch).flatMap((key) => FIELD_KEYS.filter((field) => field === key));
  const unlocked = changed.filter((field) => !scene.locks[field]);
  return {
    scene: { ...scene, ...Object.fromEntries(unlocked.map((field) => [field, text(patch[field])])) },
    blocked: changed.filter((field) => scene.locks[field]),
  };
}

/**
 * An automatic change of a thread's status. A member's own change doesn't come through here, so it ignores the lock.
 */
export function normalizeThreadUpdate(thread: SceneThread, status: unknown): SceneThread {
  // Checked first, so a locked thread reports its lock even if the status is invalid too.
  if (thread.locked) throw new Error("This thread is locked.");
  const known = THREAD_STATUSES.find((each) => each === status);
  if (!known) throw new Error("Invalid thread status");
  // The given thread is copied, so the caller's own object keeps its old status.
  return { ...structuredClone(thread), status: known };
}

export function filterHistory(
  { history }: SceneRecord,
  { branch = "main", kind = "all", search = "" }: { branch?: string; kind?: string; search?: string } = {},
): SceneHistoryEntry[] {
  // An empty search matches each row, because every text includes the empty one. The four texts
  // are joined with spaces, so "harbour pier" finds the title "Harbour" at the location "Pier".
  const query = foldText(search).trim();
  return history.filter(
    (row) =>
      (branch === "all" || branch === row.branchId) &&
      (kind === "all" || kind === row.kind) &&
      foldText([row.title, row.location, row.storyTime, row.note].join(" ")).includes(query),
  );
}

/**
 * The mode is the only choice; the other values always limit the request to the current scene of
 * one RP.
 */
export function sceneRequest(rpId: unknown, wanted: unknown) {
  const mode = MODES.find((each) => each === wanted);
  if (!mode) throw new Error("Unsupported scene-only mode");
  return {
    rpId: text(rpId),
    category: SCENE_CATEGORY,
    mode,
    source: "accepted_canon_only",
    scope: "current_rp",
    interruptRp: false,
  };
}

/**
 * The slice drops the leading "0." and keeps up to seven characters: a random 0.5 is "0.i" in base
 * 36 and gives "thread-i". The id isn't compared with those already in the scene.
 */
export const newSceneId = (prefix: "manual-event" | "thread" | "bookmark"): string =>
  `${prefix}-${Math.random().toString(36).slice(2, 9)}`;
