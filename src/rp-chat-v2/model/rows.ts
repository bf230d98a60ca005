import { type Fields, isRecord, listOf, textOf, textsOf, wordOf } from "../../kit/read";
import type { StoredRp } from "../../service/playing";
import { pairId } from "../features/relationships/pairs";
import { at, type StoredField } from "./stored-field";
import type { BibleEntry, CastCharacter, MemoryRecord } from "./story-data";

/** The rows of the story's lists: as they are stored, and as the screens know them. */

/** Whether the row came without an id: here, or to whoever has stored the one that it got there. */
export const isByPlace = ({ id }: { id: string }): boolean => /^(?:entry|cast|memory|checkpoint)-\d+\+*$/.test(id);

/**
 * Stored rows with an id each. A row that came without one is known by its place (`entry-2`); no two rows of a list
 * share an id, whatever was stored.
 */
export function identified(list: unknown, prefix = "entry"): (Fields & { id: string })[] {
  const rows = rowsIn(list);
  const named = new Set(rows.map(storedId));
  const taken = new Set<string>();
  return rows.map((row, place) => {
    let id = storedId(row);
    if (!id) for (id = `${prefix}-${place}`; named.has(id); ) id += "+";
    while (taken.has(id)) id += "+";
    taken.add(id);
    return { ...row, id };
  });
}

/** A row that is a mere text is its own title. */
export const rowsIn = (list: unknown): Fields[] =>
  listOf(list).flatMap((row) => (isRecord(row) ? [row] : wordOf(row) ? [{ title: wordOf(row) }] : []));

/** A stored list of rows. Whatever a row has besides is kept with it. */
export function rows<Row extends Fields>(
  place: string,
  { prefix, read, store = (row) => row }: RowsOf<Row>,
): StoredField<Row[]> {
  const list = at(place, (stored) => identified(stored, prefix));
  return {
    read: (document, rp) => list.read(document, rp).map((row) => read(row, rp)),
    write(document, { value }) {
      const stored = new Map(identified(document[place], prefix).map((row) => [row.id, row]));
      return { ...document, [place]: value.map((row) => store(row, stored.get(wordOf(row.id)))) };
    },
  };
}

interface RowsOf<Row> {
  /** Of the ids of rows that came without one. */
  prefix?: string;
  read(row: Fields & { id: string }, rp: StoredRp): Row;
  /** `stored` is the row as it stands there now, if it does. */
  store?(row: Row, stored?: Fields): Fields;
}

function storedId(row: Fields): string {
  const id = wordOf(row.id) || wordOf(row.stable_key);
  // An earlier version knew relationships without an id by their place, too.
  return joinsTwo(row) && /^(?:relationship-\d+\+*)?$/.test(id) ? relationshipId(row.a, row.b) : id;
}

/** Two people have one relationship, whoever has noted it first. */
export const relationshipId = (a: unknown, b: unknown): string => `relationship-${pairId(a, b)}`;

function joinsTwo({ a, b }: Fields): boolean {
  const [one = "", other = ""] = [a, b].map((id) => wordOf(id).trim());
  return one !== "" && other !== "" && one !== other;
}

const firstText = (row: Fields, ...names: string[]): string =>
  wordOf(names.map((name) => row[name]).find((value) => ["string", "number"].includes(typeof value)));

const sourceOf = (row: Fields): BibleEntry["source"] =>
  row.authorship === "manual" || row.source_kind === "User-created" ? "manual" : "automatic";

export const readEntry = (row: Fields & { id: string }): BibleEntry => ({
  ...row,
  title: firstText(row, "title", "name"),
  text: firstText(row, "text", "description", "summary", "what_happened"),
  source: sourceOf(row),
});

/**
 * `description` alone carries the text, so that what the service writes there later is what members read. Where a row
 * says something else there, both stay until somebody rewords it.
 */
export function storedEntry({ text, ...row }: BibleEntry, stored: Fields = {}): Fields {
  const hasOther = stored.text === text && !["", text].includes(textOf(stored.description));
  return {
    ...row,
    ...(hasOther ? { text, description: stored.description } : { description: text }),
    authorship: row.source === "manual" ? "manual" : row.authorship,
  };
}

export const readCastMember = (row: Fields & { id: string }, scene: Fields): CastCharacter => ({
  ...row,
  name: firstText(row, "name", "title"),
  role: textOf(row.role),
  notes: firstText(row, "notes", "description"),
  origin: row.content_id ? "Library" : "RP only",
  presence: presenceIn(scene, row),
});

/** Whoever has no notes of the member's shows the service's description, and is not given a copy of it. */
export function storedCastMember({ notes, ...member }: CastCharacter, stored?: Fields): Fields {
  const isOwn = !stored || typeof stored.notes === "string" || notes !== firstText(stored, "description");
  return { ...member, ...(isOwn && { notes }), authorship: member.authorship || "manual" };
}

/** Where the scene says this person is. It may know them by a former name, which can be somebody else's by now. */
export function presenceIn(scene: Fields, character: Fields): CastCharacter["presence"] {
  const { id, stable_key: key, name: called, aliases } = character;
  for (const names of [[id, key, called].filter((name) => wordOf(name) !== ""), textsOf(aliases)]) {
    const listed = (people: unknown) =>
      listOf(people).some((item) => names.includes(isRecord(item) ? item.id || item.name : item));
    if (listed(scene.present)) return "present";
    if (listed(scene.offscreen)) return "offscreen";
  }
  return "unknown";
}

export const readMemories = (stored: unknown): MemoryRecord[] => identified(stored, "memory").map(readMemory);

function readMemory(row: Fields & { id: string }): MemoryRecord {
  const context = isRecord(row.original_context) ? row.original_context : {};
  return {
    ...readEntry(row),
    text: firstText(row, "what_happened", "text", "description", "summary"),
    archived: row.active === false || row.current_relevance === "archived",
    whoRemembers: textsOf(row.who_remembers),
    participants: textsOf(row.who_involved),
    lockedFields: textsOf(context.lockedFields),
    isPrivate: context.isPrivate === true,
  };
}

/** What a memory has beyond the columns of its row belongs into `original_context`, which is merged field by field. */
export function storedMemory(memory: MemoryRecord): Fields {
  const { current_relevance: relevance } = memory;
  return {
    title: memory.title,
    what_happened: memory.text,
    memory_type: memory.memory_type || memory.type || "Other",
    importance: memory.importance || "Normal",
    who_remembers: memory.whoRemembers ?? memory.who_remembers ?? [],
    who_involved: memory.participants ?? memory.who_involved ?? [],
    story_when: memory.story_when ?? memory.storyWhen ?? "",
    story_where: memory.story_where ?? memory.storyWhere ?? "",
    emotional_weight: memory.emotional_weight ?? memory.emotionalWeight ?? "",
    current_relevance: memory.archived ? "archived" : relevance === "archived" ? "active" : relevance || "active",
    original_context: {
      ...(isRecord(memory.original_context) ? memory.original_context : {}),
      lockedFields: memory.lockedFields ?? [],
      isPrivate: memory.isPrivate === true,
    },
  };
}
