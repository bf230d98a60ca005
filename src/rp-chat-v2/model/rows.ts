import { type Fields, isRecord, listOf, looseTextOf, textOf, textsOf } from "../../kit/read";
import type { StoredRp } from "../../service/playing";
import { pairId } from "../modules/relationships/pairs";
import { at, type StoredField } from "./stored-field";
import type { BibleEntry, CastCharacter, MemoryRecord } from "./story-data";

/** Reads the rows of the story's lists for the screens, and turns them back into what is stored. */

/**
 * Whether the row was first stored without an id, and has one that `withIds` made up. Another device may have stored
 * the made-up id since.
 */
export const hasGeneratedId = ({ id }: { id: string }): boolean => /^(?:entry|cast|memory|checkpoint)-\d+\+*$/.test(id);

/**
 * Gives an id to every stored row. A row without one gets it from its position in the list (`entry-2`). If two rows
 * were stored with the same id, the second one gets another.
 */
export function withIds(list: unknown, prefix = "entry"): (Fields & { id: string })[] {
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

/** The records of a stored list. A plain text becomes a record with that title. */
export const rowsIn = (list: unknown): Fields[] =>
  listOf(list).flatMap((row) => (isRecord(row) ? [row] : looseTextOf(row) ? [{ title: looseTextOf(row) }] : []));

/** A stored list of rows. Fields that this app doesn't know stay with their rows. */
export function rows<Row extends Fields>(
  place: string,
  { prefix, read, store = (row) => row }: RowsOf<Row>,
): StoredField<Row[]> {
  const list = at(place, (stored) => withIds(stored, prefix));
  return {
    read: (document, rp) => list.read(document, rp).map((row) => read(row, rp)),
    write(document, { value }) {
      const stored = new Map(withIds(document[place], prefix).map((row) => [row.id, row]));
      return { ...document, [place]: value.map((row) => store(row, stored.get(looseTextOf(row.id)))) };
    },
  };
}

interface RowsOf<Row> {
  /** How the ids begin that are made up for rows without one. */
  prefix?: string;
  read(row: Fields & { id: string }, rp: StoredRp): Row;
  /** `stored` is the row that the document has now. A new row has none. */
  store?(row: Row, stored?: Fields): Fields;
}

function storedId(row: Fields): string {
  const id = looseTextOf(row.id) || looseTextOf(row.stable_key);
  // An earlier version made up the ids of relationships from their positions, too.
  return hasTwoPeople(row) && /^(?:relationship-\d+\+*)?$/.test(id) ? relationshipId(row.a, row.b) : id;
}

/** The same on every device, since two people have only one relationship. */
export const relationshipId = (a: unknown, b: unknown): string => `relationship-${pairId(a, b)}`;

function hasTwoPeople({ a, b }: Fields): boolean {
  const [one = "", other = ""] = [a, b].map((id) => looseTextOf(id).trim());
  return one !== "" && other !== "" && one !== other;
}

const firstText = (row: Fields, ...names: string[]): string =>
  looseTextOf(names.map((name) => row[name]).find((value) => ["string", "number"].includes(typeof value)));

const sourceOf = (row: Fields): BibleEntry["source"] =>
  row.authorship === "manual" || row.source_kind === "User-created" ? "manual" : "automatic";

export const readEntry = (row: Fields & { id: string }): BibleEntry => ({
  ...row,
  title: firstText(row, "title", "name"),
  text: firstText(row, "text", "description", "summary", "what_happened"),
  source: sourceOf(row),
});

/**
 * Stores the text as `description` alone. The service writes there, too, and members should read what was written last.
 * A row that has one text in `text` and another one in `description` keeps both until its text is changed.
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

/**
 * A character without notes shows the service's description instead. That isn't stored as notes, or a later description
 * would no longer show.
 */
export function storedCastMember({ notes, ...member }: CastCharacter, stored?: Fields): Fields {
  const isOwn = !stored || typeof stored.notes === "string" || notes !== firstText(stored, "description");
  return { ...member, ...(isOwn && { notes }), authorship: member.authorship || "manual" };
}

/**
 * Where a person is, according to the scene. The scene may list them under a former name (`aliases`). These are tried
 * last, since somebody else may have that name now.
 */
export function presenceIn(scene: Fields, character: Fields): CastCharacter["presence"] {
  const { id, stable_key: key, name: called, aliases } = character;
  for (const names of [[id, key, called].filter((name) => looseTextOf(name) !== ""), textsOf(aliases)]) {
    const listed = (people: unknown) =>
      listOf(people).some((item) => names.includes(isRecord(item) ? item.id || item.name : item));
    if (listed(scene.present)) return "present";
    if (listed(scene.offscreen)) return "offscreen";
  }
  return "unknown";
}

export const readMemories = (stored: unknown): MemoryRecord[] => withIds(stored, "memory").map(readMemory);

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

/** What has no column in the service's table belongs into `original_context`, which is merged field by field. */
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
