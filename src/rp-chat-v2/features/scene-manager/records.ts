/*
 * Reads a scene of any shape into a complete record and derives changed copies from it.
 * Corrections and automatic updates both normalize what they are given first, so they take raw
 * data as well as finished records, and then lay their patch over the result. Unknown values in a
 * stored scene fall back to a default, whereas an unknown status or mode asked for in a thread
 * update or a request throws. Nothing is kept between calls: the caller has to take over the
 * returned record.
 */
import { pictureAddress } from "../../../kit/address";
import { folded } from "../../../kit/fold";
import { type Fields, oneOf, recordOf, recordsOf } from "../../../kit/read";
import { FIELD_KEYS, type SceneField } from "./fields";

/** The current scene of a story: what is read from any form of it, and the rules for changing it. */

export const SCENE_CATEGORY = "current_scene";
/**
 * These lists serve twice, as the values accepted at run time and as the source of the types
 * below, so a new value is added in one place. A new presence also needs its counter in
 * sceneCounts.
 */
export const PRESENCE = ["present", "off_screen", "unknown"] as const;
const ACCURACIES = ["exact", "approximate", "unknown"] as const;
const SCENE_STATUSES = ["active", "ended"] as const;
export const THREAD_STATUSES = ["open", "resolved", "abandoned"] as const;
export const THREAD_KINDS = ["conversation", "promise", "plan", "mystery", "other"] as const;
const EVENT_STATUSES = ["ongoing", "completed"] as const;
const HISTORY_KINDS = ["transition", "checkpoint", "time_skip", "manual_note"] as const;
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

export interface SceneRecord extends Record<SceneField, string> {
  id: string;
  rpId: string;
  /** The host's: sent back with each change, so that it can refuse one made over an older scene. */
  revision: unknown;
  branchId: string;
  clockAccuracy: ClockAccuracy;
  status: (typeof SCENE_STATUSES)[number];
  /**
   * Holds an entry for each field, true only where the given lock was exactly true; "true" or 1
   * leaves the field unlocked.
   */
  locks: Record<SceneField, boolean>;
  origin: "manual" | "accepted_canon";
  updatedAt: string;
  cast: CharacterIdentity[];
  threads: SceneThread[];
  events: SceneEvent[];
  history: SceneHistoryEntry[];
}

/**
 * Null, undefined and blank strings give the fallback, and the rest is trimmed: " Ana " becomes
 * "Ana", and the number 0 becomes "0".
 */
const text = (value: unknown, otherwise = ""): string => String(value ?? "").trim() || otherwise;

/** Date and time as one. */
export const whenOf = ({ storyDate, storyTime }: Pick<SceneRecord, "storyDate" | "storyTime">): string =>
  [storyDate, storyTime].filter(Boolean).join(" · ");

export const normalizePresence = (value: unknown): ScenePresence => oneOf(PRESENCE, value, "unknown");

/**
 * The end is anchored for the data form only, whose whole content must be base64; for blob: the
 * beginning is enough.
 */
const PICTURE = /^(data:image\/(png|jpeg|webp|gif);base64,[a-z\d+/=]+$|blob:)/i;
/**
 * The character class allows dots and slashes, so "assets/../x.png" matches as well. That is why
 * portraitOf looks for ".." separately.
 */
const OWN_PICTURE = /^(\.\/)?assets\/[\w./-]+$/;

/** Pictures of the device, of the app itself and of the service. Everybody else shows their initial. */
function portraitOf(value: unknown): string {
  const address = text(value);
  const isHere = PICTURE.test(address) || (OWN_PICTURE.test(address) && !address.includes(".."));
  // An address of neither form goes through pictureAddress, which decides what becomes of it.
  return isHere ? address : pictureAddress(address);
}

/** One person for each identity; what the first mention lacks comes from the later ones. */
export function distinctCast(rows: unknown = []): CharacterIdentity[] {
  // Setting a known key again keeps its place in a Map, so the cast stays in the order of first
  // mentions.
  const people = new Map<string, CharacterIdentity>();
  for (const row of recordsOf(rows)) {
    // identityId goes before id; a row with neither is left out, since nothing could tell its
    // person apart from others.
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
    const first = people.get(identityId);
    // Later mentions fill only an empty portrait, an empty role or an unknown presence. If the
    // first has no role and unknown presence, and a second says "guard" and present, the person
    // keeps the first name and becomes a present guard. Name, kind and evidence stay those of the
    // first.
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

/**
 * Anything but an array gives an empty list, and rows without an id are dropped. Unlike the cast,
 * rows that share an id all stay.
 */
const rowsOf = <Row>(value: unknown, read: (row: Fields, id: string) => Row): Row[] =>
  recordsOf(Array.isArray(value) ? value : []).flatMap((row) => {
    const id = text(row.id);
    return id ? [read(row, id)] : [];
  });

/**
 * Called with nothing, it still returns a whole scene: id "scene-current", branch "main", status
 * active, empty texts and lists, nothing locked. The revision is passed on as it came, with null
 * for a missing one.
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
 * Builds one entry for each key of SCENE_FIELDS, which is what makes the cast to a full Record
 * hold. A field added there is thus read, corrected and locked without a change here.
 */
const byField = <Value>(read: (field: SceneField) => Value): Record<SceneField, Value> =>
  Object.fromEntries(FIELD_KEYS.map((field) => [field, read(field)])) as Record<SceneField, Value>;

export function sceneCounts({ cast }: SceneRecord): Record<ScenePresence, number> {
  const counts = { present: 0, off_screen: 0, unknown: 0 };
  // Normalized once more, so that a presence outside the list counts as unknown and the three
  // numbers add up to the size of the cast.
  for (const { presence } of cast) counts[normalizePresence(presence)] += 1;
  return counts;
}

/** What the member says counts, locked or not: locks only hold off automatic changes. */
export function applySceneCorrection(given: unknown, patch: Fields = {}, locks: Fields = {}): SceneRecord {
  // A key that is present counts even when its value is empty: { notes: "" } clears the notes,
  // while a patch without notes keeps them. Locks work alike, so { title: false } unlocks the
  // title. An unknown clock accuracy or status in the patch leaves the scene's own.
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

/** What the story's engine has found out since. `blocked` are the fields that a lock kept. */
export function applyVeskSceneUpdate(
  given: unknown,
  patch: Fields = {},
): { scene: SceneRecord; blocked: SceneField[] } {
  const scene = normalizeScene(given);
  // Only scene fields pass, so a patch cannot reach id, locks or origin this way.
  const concerned = Object.keys(patch).flatMap((key) => FIELD_KEYS.filter((field) => field === key));
  // With notes locked, a patch of title, notes and locks writes the title, reports notes as
  // blocked and passes over locks.
  const free = concerned.filter((field) => !scene.locks[field]);
  return {
    scene: { ...scene, ...Object.fromEntries(free.map((field) => [field, text(patch[field])])) },
    blocked: concerned.filter((field) => scene.locks[field]),
  };
}

/** An automatic change of a thread. Members change theirs whether it is locked or not. */
export function normalizeThreadUpdate(thread: SceneThread, status: unknown): SceneThread {
  if (thread.locked) throw new Error("This thread is locked.");
  // Throws where normalizeScene would fall back to "open", since that fallback would reopen a
  // resolved thread over an unknown status.
  const known = THREAD_STATUSES.find((each) => each === status);
  if (!known) throw new Error("Invalid thread status");
  return { ...structuredClone(thread), status: known };
}

export function filterHistory(
  { history }: SceneRecord,
  { branch = "main", kind = "all", search = "" }: { branch?: string; kind?: string; search?: string } = {},
): SceneHistoryEntry[] {
  // Search and rows are folded alike before they are compared. An empty search is contained in any
  // text and so filters nothing out.
  const query = folded(search).trim();
  // The four texts are joined with spaces, so a search can run across two of them: "Arrival
  // Harbour" finds the title "Arrival" with the location "Harbour". Without a branch given, only
  // "main" is listed.
  return history.filter(
    (row) =>
      (branch === "all" || branch === row.branchId) &&
      (kind === "all" || kind === row.kind) &&
      folded([row.title, row.location, row.storyTime, row.note].join(" ")).includes(query),
  );
}

export function sceneRequest(rpId: unknown, wanted: unknown) {
  // An unknown mode is refused and not replaced, because the modes ask for different amounts of
  // rewriting.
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
 * slice(2, 9) cuts off the leading "0." and leaves at most seven base 36 digits: a random 0.5 is
 * written "0.i" and gives "thread-i".
 */
export const newSceneId = (prefix: "manual-event" | "thread" | "bookmark"): string =>
  `${prefix}-${Math.random().toString(36).slice(2, 9)}`;
