import { isRecord } from "../../kit/read";
import {
  type Common,
  type Content,
  contentOf,
  fingerprintOf,
  isListKey,
  type ListKey,
  type Marks,
  marksIn,
  SHAPES,
} from "./content";
import { isAmong, type OlderVersion, type Resolved, resolveConflict } from "./resolve-conflict";
import { ancestorsOf, withHistoryOf } from "./versions";

export interface Joined {
  value: string;
  /** Older versions, which go to My Drafts. */
  drafts: OlderVersion[];
}

/**
 * Joins two lists that were changed both on the device and in the account since they were last equal. The result has
 * every entry that was added on either side. An entry that one side has deleted is gone, unless the other side has
 * changed it. Joining the result with either list changes nothing. Returns null if the value isn't a list.
 */
export function join(key: string, own: string, theirs: string, common: Common = {}): Joined | null {
  if (!isListKey(key)) return null;
  const [here, there] = [contentOf(key, own), contentOf(key, theirs)];
  if (!here || !there) return null;
  const [ownMarks, theirMarks] = [here, there].map(marksIn) as [Marks, Marks];

  /** Returns which side's version of an entry or choice is used. */
  function side(name: string): "own" | "theirs" | "both" {
    const [one = "", other = "", before = ""] = [ownMarks[name], theirMarks[name], common.marks?.[name]];
    if (one === other) return "theirs";
    if (other === before || common.sentMarks?.[name]?.includes(other)) return "own";
    if (one === before) return "theirs";
    return one && other ? "both" : one ? "own" : "theirs";
  }

  const resolved: Resolved[] = [];
  const entries = new Map<string, unknown>();
  for (const name of orderedNames(here, there)) {
    const [one, other] = [here.entries.get(name), there.entries.get(name)];
    // If a list is missing, its entries weren't deleted.
    const from = here.hasList ? (there.hasList ? side(name) : "own") : "theirs";
    if (from === "both") resolved.push(resolveConflict(key, one, other));
    const entry = from === "both" ? resolved.at(-1)?.winner : from === "own" ? one : other;
    const isNewSample = !theirMarks[name] && !common.marks?.[name] && there.entries.size > 0 && isSample(key, entry);
    if (entry !== undefined && !isNewSample) entries.set(name, entry);
  }
  for (const { copy } of resolved) {
    // The same two versions may have been joined before, and the member has deleted the older one since.
    if (!copy || common.marks?.[`=${copy.id}`]) continue;
    const [name, other] = [...entries].find(([, each]) => isAmong([each], copy)) ?? [`=${copy.id}`, null];
    if (!other) entries.set(name, copy);
    else if (isRecord(other) && ancestorsOf(copy).length > 0) entries.set(name, withHistoryOf(other, copy));
  }

  const names = new Set([...Object.keys(there.choices), ...Object.keys(here.choices)]);
  const choices = [...names].flatMap((name): [string, unknown][] => {
    const choice = side(`.${name}`) === "theirs" ? there.choices[name] : here.choices[name];
    return choice === undefined ? [] : [[name, choice]];
  });
  const hasList = here.hasList || there.hasList;
  const joined = SHAPES[key].write({ entries, choices: Object.fromEntries(choices), hasList });
  const value = fingerprintOf(joined) === fingerprintOf(JSON.parse(theirs)) ? theirs : JSON.stringify(joined);
  return { value, drafts: resolved.flatMap((each) => each.draft ?? []) };
}

/** Returns the names in the account's order. Entries that only this device has stay at the top or go to the end. */
function orderedNames(here: Content, there: Content): string[] {
  const own = [...here.entries.keys()];
  const known = own.findIndex((name) => there.entries.has(name));
  const isNew = (name: string) => !there.entries.has(name);
  return [...own.slice(0, Math.max(known, 0)), ...there.entries.keys(), ...own.slice(Math.max(known, 0)).filter(isNew)];
}

/** Samples aren't joined into the account's list. A new device stores them together with its member's first choice. */
const isSample = (key: ListKey, entry: unknown): boolean =>
  (key === "rerozora-personas" || key === "rerozora-draft") &&
  isRecord(entry) &&
  typeof entry.id === "number" &&
  !["ownedByUser", "created", "notes", "preferences"].some((field) => entry[field]);

/** Adds the changes of a value that is being sent to those that were sent before it. */
export function withSent({ marks = {}, sentMarks = {} }: Common, sent: Marks): Record<string, readonly string[]> {
  const changed = Object.keys({ ...marks, ...sent }).filter((name) => marks[name] !== sent[name]);
  const added = changed.map((name) => {
    const mark = sent[name] ?? "";
    return [name, [...(sentMarks[name] ?? []).filter((each) => each !== mark), mark].slice(-5)] as const;
  });
  return { ...sentMarks, ...Object.fromEntries(added) };
}
