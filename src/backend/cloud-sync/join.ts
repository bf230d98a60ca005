import { isRecord } from "../../kit/read";
import { isAmong, type Settled, type Shelved, settle } from "./collision";
import {
  type Common,
  type Content,
  contentOf,
  isListKey,
  type ListKey,
  type Marks,
  markOf,
  marksIn,
  SHAPES,
} from "./content";
import { ancestorsOf, withHistoryOf } from "./versions";

export interface Joined {
  value: string;
  /** Words of older versions, which go among the creators' saved drafts. */
  shelved: Shelved[];
}

/**
 * Both sides have changed a value since they last met. Everything that either has made is in the joined one; what one
 * of them has deleted is gone, unless the other has changed it. Joining it again with either side changes nothing. Null
 * for values that hold no list.
 */
export function join(key: string, own: string, theirs: string, common: Common = {}): Joined | null {
  if (!isListKey(key)) return null;
  const [here, there] = [contentOf(key, own), contentOf(key, theirs)];
  if (!here || !there) return null;
  const [mine, yours] = [here, there].map(marksIn) as [Marks, Marks];

  /** Whose version stands of what has this name. */
  function side(name: string): "own" | "theirs" | "both" {
    const [one = "", other = "", before = ""] = [mine[name], yours[name], common.marks?.[name]];
    if (one === other) return "theirs";
    if (other === before || common.sentMarks?.[name]?.includes(other)) return "own";
    if (one === before) return "theirs";
    return one && other ? "both" : one ? "own" : "theirs";
  }

  const settled: Settled[] = [];
  const entries = new Map<string, unknown>();
  for (const name of inOrder(here, there)) {
    const [one, other] = [here.entries.get(name), there.entries.get(name)];
    // A missing list isn't an emptied one: nobody has deleted its entries.
    const stands = here.hasList ? (there.hasList ? side(name) : "own") : "theirs";
    if (stands === "both") settled.push(settle(key, one, other));
    const entry = stands === "both" ? settled.at(-1)?.stands : stands === "own" ? one : other;
    const isStrange = !yours[name] && !common.marks?.[name] && there.entries.size > 0 && isSample(key, entry);
    if (entry !== undefined && !isStrange) entries.set(name, entry);
  }
  for (const { beside } of settled) {
    // The same two may have met before, and the older one was thrown away since.
    if (!beside || common.marks?.[`=${beside.id}`]) continue;
    const [name, other] = [...entries].find(([, each]) => isAmong([each], beside)) ?? [`=${beside.id}`, null];
    if (!other) entries.set(name, beside);
    else if (isRecord(other) && ancestorsOf(beside).length > 0) entries.set(name, withHistoryOf(other, beside));
  }

  const names = new Set([...Object.keys(there.choices), ...Object.keys(here.choices)]);
  const choices = [...names].flatMap((name): [string, unknown][] => {
    const choice = side(`.${name}`) === "theirs" ? there.choices[name] : here.choices[name];
    return choice === undefined ? [] : [[name, choice]];
  });
  const hasList = here.hasList || there.hasList;
  const joined = SHAPES[key].write({ entries, choices: Object.fromEntries(choices), hasList });
  const value = markOf(joined) === markOf(JSON.parse(theirs)) ? theirs : JSON.stringify(joined);
  return { value, shelved: settled.flatMap((each) => each.shelved ?? []) };
}

/** The account's order. What only this device has goes on top where it was put there, else to the end. */
function inOrder(here: Content, there: Content): string[] {
  const own = [...here.entries.keys()];
  const known = own.findIndex((name) => there.entries.has(name));
  const isNew = (name: string) => !there.entries.has(name);
  return [...own.slice(0, Math.max(known, 0)), ...there.entries.keys(), ...own.slice(Math.max(known, 0)).filter(isNew)];
}

/** Samples are nobody's work: a new device stores them together with its member's first choice. */
const isSample = (key: ListKey, entry: unknown): boolean =>
  (key === "rerozora-personas" || key === "rerozora-draft") &&
  isRecord(entry) &&
  typeof entry.id === "number" &&
  !["ownedByUser", "created", "notes", "preferences"].some((field) => entry[field]);

/** Notes what a value that is being sent changes against the last common one, after what was sent before it. */
export function withSent({ marks = {}, sentMarks = {} }: Common, sent: Marks): Record<string, readonly string[]> {
  const changed = Object.keys({ ...marks, ...sent }).filter((name) => marks[name] !== sent[name]);
  const added = changed.map((name) => {
    const mark = sent[name] ?? "";
    return [name, [...(sentMarks[name] ?? []).filter((each) => each !== mark), mark].slice(-5)] as const;
  });
  return { ...sentMarks, ...Object.fromEntries(added) };
}
