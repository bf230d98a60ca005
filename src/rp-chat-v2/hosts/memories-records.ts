import { sameJson } from "../../kit/json";
import { type Fields, recordOf, textOf, textsOf } from "../../kit/read";
import { isProtected } from "../../service/protected";
import type { MemoryRecord, RpData } from "../model/story-data";
import { suppress } from "../model/suppressed";
import { MEMORY_LOCKS } from "../modules/memories/locks";
import { MEMORY_TYPES, normalizeMemory, SIGNIFICANCE, type StoryMemory } from "../modules/memories/records";
import { checkLocks } from "./locks";
import { formerNames, namesIn, peopleOf, type StoryPerson } from "./people";

/**
 * Turns the story's memories into what their module shows, and the member's changes back into the story. The service
 * has other names for some of the choices, and stores more than the editor can show.
 */

const TYPES = new Map([
  ["Relationship Moment", "Relationship"],
  ["Injury/Physical Event", "Injury"],
]);
const WEIGHTS = new Map([
  ["Minor", "Low"],
  ["Normal", "Moderate"],
  ["Important", "High"],
  ["Critical", "Major"],
]);

const storedWord = (words: ReadonlyMap<string, string>, shown: string): string =>
  [...words].find(([, each]) => each === shown)?.[0] ?? shown;

type Story = Pick<RpData, "persona" | "cast" | "portraits" | "removedNames">;

/** Replaces names by ids, since memories that the service has written may name people by either. */
function idsIn(story: Story): (people: unknown) => string[] {
  const ids = new Map<string, string>();
  const known = [story.persona, ...story.cast];
  // Former names come first, so that a person who has the name now replaces one who had it before.
  for (const { id, aliases } of story.cast) for (const name of textsOf(aliases)) ids.set(name.trim().toLowerCase(), id);
  for (const person of known) ids.set(person.name.trim().toLowerCase(), person.id);
  for (const { id, stable_key: key } of story.cast) ids.set(textOf(key), id);
  for (const { id } of known) ids.set(id, id);
  return (people) => [
    ...new Set(textsOf(people).map((one) => ids.get(one) ?? ids.get(one.trim().toLowerCase()) ?? one)),
  ];
}

/** A stored memory as the module shows it. */
function shownMemory(row: MemoryRecord, idsOf: (people: unknown) => string[]): StoryMemory {
  const context = recordOf(row.original_context);
  const [type, weight] = [textOf(row.memory_type), textOf(row.importance)];
  return normalizeMemory({
    id: row.id,
    title: row.title,
    summary: row.text || row.summary,
    type: MEMORY_TYPES.find((each) => each === type) ?? TYPES.get(type),
    significance: SIGNIFICANCE.find((each) => each === weight) ?? WEIGHTS.get(weight),
    date: row.story_when,
    participants: idsOf(row.participants),
    whoRemembers: idsOf(row.whoRemembers),
    relatedIds: row.relatedIds ?? context.relatedIds,
    perspectives: context.perspectives,
    lockedFields: row.lockedFields,
    image: context.image,
    isPrivate: row.isPrivate,
    evidenceKind: context.evidenceKind,
    origin: row.source === "automatic" ? "canon" : "manual",
    updatedAt: context.updatedAt ?? row.updated_at ?? row.created_at,
  });
}

type Memories = Pick<RpData, "memories" | "relationships"> & Story;

export function memoriesIn(data: Memories): StoryMemory[] {
  const idsOf = idsIn(data);
  return data.memories.filter(({ archived }) => !archived).map((row) => shownMemory(row, idsOf));
}

export const archivedIn = ({ memories }: Pick<RpData, "memories">): number =>
  memories.filter(({ archived }) => archived).length;

/** Everybody in the story, and then other people whom a memory names: they have left, or never were in the cast. */
export function rememberedPeople(data: Memories): (StoryPerson & { hasLeft?: true })[] {
  const people = peopleOf(data as RpData);
  const known = new Set(people.map(({ id }) => id));
  const others = new Set(
    memoriesIn(data).flatMap(({ whoRemembers, participants }) => [...whoRemembers, ...participants]),
  );
  const names = formerNames(data);
  return [
    ...people,
    ...[...others].flatMap((id) => {
      const name = names.get(id) || (isName(id) ? id : "");
      return known.has(id) || !name
        ? []
        : [{ id, name, role: "", image: "", isPersona: false, hasLeft: true as const }];
    }),
  ];
}

/** Ids are UUIDs, sometimes behind a word (`library:…`), or made up from a position (`entry-3`). */
const isName = (text: string): boolean => !/[\da-f]{8}-[\da-f]{4}-|^[a-z]+-\d+\+*$/i.test(text);

/** What a memory can be linked to. */
export function linkablesIn(data: RpData): Fields[] {
  const nameOf = namesIn(data);
  return [
    ...peopleOf(data).map((person) => ({ ...person, type: "character", label: person.name })),
    ...data.relationships.map((pair) => {
      const title = `${nameOf(pair.a)} & ${nameOf(pair.b)}`;
      return { ...pair, type: "relationship", title, label: title };
    }),
  ];
}

/**
 * The stored field for each field of the module's record. `words` translates choices that are stored by other names.
 */
const COLUMNS: readonly (readonly [field: string, column: string, words?: ReadonlyMap<string, string>])[] = [
  ["title", "title"],
  ["summary", "text"],
  ["type", "memory_type", TYPES],
  ["significance", "importance", WEIGHTS],
  ["date", "story_when"],
  ["participants", "participants"],
  ["whoRemembers", "whoRemembers"],
  ["lockedFields", "lockedFields"],
  ["isPrivate", "isPrivate"],
];
/** Fields without a column, which are stored in `original_context`. */
const IN_CONTEXT = ["evidenceKind", "perspectives", "image", "updatedAt"];

/**
 * Merges the member's changes into the stored memory, or puts a new one at the top. Returns the row itself, since the
 * service gives a new one another id when it is saved. Fails with the sentence to show.
 */
export function saveMemory(data: Memories, memory: StoryMemory): MemoryRecord {
  const stored = data.memories.find(({ id }) => id === memory.id);
  const shown = stored && shownMemory(stored, idsIn(data));
  checkLocks(stored && { ...shown, locked: stored.locked }, memory, { labels: MEMORY_LOCKS });
  const isChanged = (field: string) => !shown || !sameJson(shown[field], memory[field]);
  const changes = Object.fromEntries(
    COLUMNS.filter(([field]) => isChanged(field)).map(([field, column, words]) => [
      column,
      words ? storedWord(words, textOf(memory[field])) : memory[field],
    ]),
  );
  const context = Object.fromEntries(IN_CONTEXT.filter(isChanged).map((field) => [field, memory[field]]));
  const row: MemoryRecord = { ...(stored ?? newMemory(memory.id)) };
  Object.assign(row, changes, { original_context: { ...recordOf(row.original_context), ...context } });
  data.memories = stored ? data.memories.map((each) => (each === stored ? row : each)) : [row, ...data.memories];
  return row;
}

const newMemory = (id: string): MemoryRecord => ({
  id,
  title: "",
  text: "",
  source: "manual",
  archived: false,
  whoRemembers: [],
  participants: [],
  lockedFields: [],
  isPrivate: false,
});

export function deleteMemory(data: Pick<RpData, "memories" | "suppressed">, { id }: StoryMemory): void {
  const stored = data.memories.find((memory) => memory.id === id);
  if (!stored) throw new Error("Memory no longer exists.");
  if (isProtected(stored)) throw new Error("Unlock protected fields before deleting this memory.");
  suppress(data, "memories", stored);
  data.memories = data.memories.filter((memory) => memory !== stored);
}
