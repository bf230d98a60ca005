import { type Fields, isRecord, parseJson, recordOf, recordsOf, wordOf } from "../../kit/read";
import { fingerprint } from "./fingerprint";

/** What one synced value holds: things with ids of their own, and the choices that stand beside them. */
export interface Content {
  /** Under names that tell them apart, in their order. */
  entries: ReadonlyMap<string, unknown>;
  choices: Fields;
  /** A record can do without its list: then samples stand in. */
  hasList: boolean;
}

/** Fingerprints of all that a value holds, each under its name. What isn't there has none. */
export type Marks = Readonly<Record<string, string>>;

/** What this device remembers of the last copy that both sides had. */
export interface Common {
  marks?: Marks;
  /** What it has sent since without an answer: the account may have it so, "" for what had been deleted. */
  sentMarks?: Readonly<Record<string, readonly string[]>>;
}

interface Shape {
  read(value: unknown): Content | null;
  write(content: Content): unknown;
}

const rows: Shape = {
  read: (value) => (Array.isArray(value) ? { entries: named(value), choices: {}, hasList: true } : null),
  write: ({ entries }) => [...entries.values()],
};

const rowsUnder = (list: string): Shape => ({
  read(value) {
    if (!isRecord(value)) return null;
    const { [list]: stored, ...choices } = value;
    const hasList = Array.isArray(stored);
    return { entries: named(hasList ? stored : []), choices, hasList };
  },
  write({ entries, choices, hasList }) {
    const entered = [...entries.values()];
    return hasList ? { ...withoutGone(choices, recordsOf(entered)), [list]: entered } : choices;
  },
});

const byName: Shape = {
  read: (value) =>
    isRecord(value)
      ? {
          entries: new Map(Object.entries(value).map(([name, entry]) => [`=${name}`, entry])),
          choices: {},
          hasList: true,
        }
      : null,
  write: ({ entries }) => Object.fromEntries([...entries].map(([name, entry]) => [name.slice(1), entry])),
};

export const SHAPES = {
  "rerozora-personas": rowsUnder("personas"),
  "rerozora-draft": rowsUnder("characters"),
  "rerozora-scenarios": rows,
  "rerozora-favorite-details": byName,
  "rerozora.preview.character.savedDrafts.v1": rows,
  "rerozora.scenario.preview.characters.v1": rows,
} as const;

export type ListKey = keyof typeof SHAPES;

export const isListKey = (key: string): key is ListKey => Object.hasOwn(SHAPES, key);

/** Null for a value that isn't what its key should hold. */
export const contentOf = (key: ListKey, value: string): Content | null => SHAPES[key].read(parseJson(value));

export function marksOf(key: string, value: string): Marks | null {
  const content = isListKey(key) ? contentOf(key, value) : null;
  return content && marksIn(content);
}

export const marksIn = ({ entries, choices }: Content): Marks =>
  Object.fromEntries([
    ...[...entries].map(([name, entry]) => [name, markOf(entry)]),
    ...Object.entries(choices).map(([name, choice]) => [`.${name}`, markOf(choice)]),
  ]);

/** The same for the same words, in whatever order a record names them. */
export const markOf = (value: unknown): string => fingerprint(JSON.stringify(inOrder(value)) ?? "");

const inOrder = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(inOrder);
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.keys(value)
      .sort()
      .map((name) => [name, inOrder(value[name])]),
  );
};

/** An entry without an id, or with one that stands twice, is known by its whole content. */
function named(list: readonly unknown[]): Map<string, unknown> {
  const entries = new Map<string, unknown>();
  for (const entry of list) {
    const id = wordOf(recordOf(entry).id);
    const name = `=${id}`;
    entries.set(id && !entries.has(name) ? name : `?${markOf(entry)}`, entry);
  }
  return entries;
}

/**
 * The choices without those who are gone from the list. Whoever was saved since they were chosen has another id now.
 */
function withoutGone(choices: Fields, list: readonly Fields[]): Fields {
  const ids = new Map<string, unknown>([
    ...list.flatMap(({ id, formerId }) => (formerId === undefined ? [] : [[wordOf(formerId), id] as const])),
    ...list.map(({ id }) => [wordOf(id), id] as const),
  ]);
  const known = (id: unknown) => ids.get(wordOf(id));
  return Object.fromEntries(
    Object.entries(choices).map(([name, choice]) => {
      if (name === "defaultId" && choice !== null) return [name, known(choice) ?? list[0]?.id ?? null];
      if (!["selected", "recent"].includes(name) || !Array.isArray(choice)) return [name, choice];
      return [name, [...new Set(choice.map(known).filter((id) => id !== undefined))]];
    }),
  );
}
