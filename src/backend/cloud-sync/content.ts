import { type Fields, isRecord, looseTextOf, parseJson, recordOf, recordsOf } from "../../kit/read";
import { fingerprint } from "./fingerprint";

/** The content of a synced value: a list of entries, and choices such as the selected ones. */
export interface Content {
  /** The entries in their order, each under a unique name. */
  entries: ReadonlyMap<string, unknown>;
  choices: Fields;
  /** False if the record has no list yet, and the app shows samples. */
  hasList: boolean;
}

/** A fingerprint of each entry and choice, by name. */
export type Marks = Readonly<Record<string, string>>;

/** What this device remembers of the last copy that was equal on both sides. */
export interface Common {
  marks?: Marks;
  /** Fingerprints that were sent since without an answer, so the account may have them. Empty for deleted entries. */
  sentMarks?: Readonly<Record<string, readonly string[]>>;
}

interface Shape {
  read(value: unknown): Content | null;
  write(content: Content): unknown;
}

const rows: Shape = {
  read: (value) => (Array.isArray(value) ? { entries: nameEntries(value), choices: {}, hasList: true } : null),
  write: ({ entries }) => [...entries.values()],
};

const rowsUnder = (list: string): Shape => ({
  read(value) {
    if (!isRecord(value)) return null;
    const { [list]: stored, ...choices } = value;
    const hasList = Array.isArray(stored);
    return { entries: nameEntries(hasList ? stored : []), choices, hasList };
  },
  write({ entries, choices, hasList }) {
    const entered = [...entries.values()];
    return hasList ? { ...removeMissingChoices(choices, recordsOf(entered)), [list]: entered } : choices;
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

/** Returns null if the value doesn't have the right form for its key. */
export const contentOf = (key: ListKey, value: string): Content | null => SHAPES[key].read(parseJson(value));

export function marksOf(key: string, value: string): Marks | null {
  const content = isListKey(key) ? contentOf(key, value) : null;
  return content && marksIn(content);
}

export const marksIn = ({ entries, choices }: Content): Marks =>
  Object.fromEntries([
    ...[...entries].map(([name, entry]) => [name, fingerprintOf(entry)]),
    ...Object.entries(choices).map(([name, choice]) => [`.${name}`, fingerprintOf(choice)]),
  ]);

/** Returns a fingerprint that doesn't depend on the order of a record's fields. */
export const fingerprintOf = (value: unknown): string => fingerprint(JSON.stringify(withSortedFields(value)) ?? "");

const withSortedFields = (value: unknown): unknown => {
  if (Array.isArray(value)) return value.map(withSortedFields);
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.keys(value)
      .sort()
      .map((name) => [name, withSortedFields(value[name])]),
  );
};

/** Names each entry by its id, or by its content if it has no id or one that is already in the list. */
function nameEntries(list: readonly unknown[]): Map<string, unknown> {
  const entries = new Map<string, unknown>();
  for (const entry of list) {
    const id = looseTextOf(recordOf(entry).id);
    const name = `=${id}`;
    entries.set(id && !entries.has(name) ? name : `?${fingerprintOf(entry)}`, entry);
  }
  return entries;
}

/** Removes choices that are no longer in the list. An entry may have got a new id by being saved to the account. */
function removeMissingChoices(choices: Fields, list: readonly Fields[]): Fields {
  const ids = new Map<string, unknown>([
    ...list.flatMap(({ id, formerId }) => (formerId === undefined ? [] : [[looseTextOf(formerId), id] as const])),
    ...list.map(({ id }) => [looseTextOf(id), id] as const),
  ]);
  const known = (id: unknown) => ids.get(looseTextOf(id));
  return Object.fromEntries(
    Object.entries(choices).map(([name, choice]) => {
      if (name === "defaultId" && choice !== null) return [name, known(choice) ?? list[0]?.id ?? null];
      if (!["selected", "recent"].includes(name) || !Array.isArray(choice)) return [name, choice];
      return [name, [...new Set(choice.map(known).filter((id) => id !== undefined))]];
    }),
  );
}
