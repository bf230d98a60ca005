/*
 * Flattens the story's rows, which are grouped by category, into entries that name their category,
 * and puts changed entries back into their group. A category's position in `CATEGORY_SPECS` is
 * also its index in `bible`, for reading and writing alike. Saving and deleting check the locks of
 * the stored row before they change the story.
 */
import { type Fields, recordOf, textsOf } from "../../kit/read";
import { isProtected } from "../../service/protected";
import { portraitOf } from "../model/portraits";
import type { BibleEntry, RpData } from "../model/story-data";
import { suppress } from "../model/suppressed";
import { CATEGORY_SPECS } from "../modules/world-bible/categories";
import type { WorldBibleEntry, WorldBibleShared } from "../modules/world-bible/entries";
import { checkLocks } from "./locks";
import { namesById, namesIn } from "./people";

/** Turns the story's World Bible into what its module shows, and the member's changes back into the story. */

const indexOfCategory = (category: string): number => CATEGORY_SPECS.findIndex(({ id }) => id === category);

/**
 * A row can hold its texts under two pairs of names, and `title` and `text` win over `name` and
 * `description`. `saveEntry` writes both pairs for that reason.
 */
const shownEntry = (row: BibleEntry, category: string): Fields => ({
  ...row,
  category,
  name: row.title || row.name || "",
  description: row.text || row.description || "",
  fields: recordOf(row.fields),
  relatedIds: textsOf(row.relatedIds),
  lockedFields: textsOf(row.lockedFields),
  source: row.source === "automatic" ? "canon" : "manual",
});

type Bible = Pick<RpData, "bible" | "suppressed">;

/**
 * Rows are matched to categories by position alone. Reordering `CATEGORY_SPECS` would show stored
 * rows under the wrong category.
 */
export const entriesIn = ({ bible }: Bible): Fields[] =>
  CATEGORY_SPECS.flatMap(({ id }, place) => (bible[place] ?? []).map((row) => shownEntry(row, id)));

/** Records that the World Bible shows, but other screens edit. `isPresent` tells who is in the scene. */
export function sharedIn(data: RpData, isPresent: (character: Fields) => boolean | undefined): WorldBibleShared {
  const nameOf = namesIn(data);
  // The scene's participants are only those whom `isPresent` confirms. A character about whom the
  // story says nothing is left out, like one who is away.
  return {
    characters: data.cast.map((character) => ({
      ...character,
      description: character.notes || "",
      image: portraitOf(data, character.id),
      source: "manual",
      locked: isProtected(character),
    })),
    relationships: data.relationships.map((pair) => ({
      ...pair,
      name: `${nameOf(pair.a)} & ${nameOf(pair.b)}`,
      description: pair.summary,
      participants: [pair.a, pair.b],
      locked: isProtected(pair),
    })),
    scene: {
      id: "current-scene",
      name: data.sceneTitle || "Current scene",
      description: data.scenario || "",
      location: data.location,
      notes: data.sceneNotes || "",
      environment: data.sceneEnvironment || "",
      locks: data.sceneLocks ?? {},
      locked: isProtected({ locks: data.sceneLocks }),
      participants: data.cast.filter((character) => isPresent(character)).map(({ id }) => id),
    },
    timeline: data.timeline.map((event) => ({
      ...event,
      name: event.title,
      description: event.text || "",
      source: event.source === "automatic" ? "canon" : "manual",
    })),
    labels: Object.fromEntries(namesById(data)),
  };
}

/** Saves the entry. Fields that the module doesn't know stay in its row. Fails with the sentence to show. */
export function saveEntry({ bible }: Bible, entry: WorldBibleEntry): void {
  const place = indexOfCategory(entry.category);
  // Categories that other screens edit have no fields.
  const { fields = [] } = CATEGORY_SPECS[place] ?? {};
  // An unknown category ends here too: its place is -1, which finds no spec and so no fields.
  // Nothing is then written at that index.
  if (fields.length === 0) throw new Error("Use the shared RP editor for this record.");
  // Works on a copy, so the story keeps its rows unchanged if the lock check throws.
  const rows = [...(bible[place] ?? [])];
  const at = rows.findIndex(({ id }) => id === entry.id);
  const stored = rows[at];
  const labels = Object.fromEntries(fields.map(({ key, label }) => [key, label.toLowerCase()]));
  // The stored row is compared in its shown form, so that both sides have name and description
  // under the same names. A new entry has no stored side.
  checkLocks(stored && shownEntry(stored, entry.category), { ...entry }, { read: fieldOfEntry, labels });
  // The shown `source` is taken out, because it says "canon" where the row says "automatic". The
  // row keeps its stored origin, and a new one is "manual".
  const { name, description, source, ...others } = entry;
  const row: BibleEntry = {
    ...stored,
    ...others,
    name,
    description,
    title: name,
    text: description,
    source: stored?.source ?? "manual",
  };
  if (stored) rows[at] = row;
  else rows.push(row);
  bible[place] = rows;
}

/** Reads a field that can be locked: the name, the description, or one that the entry's category adds. */
const fieldOfEntry = (record: Fields, name: string): unknown =>
  name === "name" || name === "description" ? record[name] : recordOf(record.fields)[name];

export function deleteEntry(data: Bible, { id, category }: WorldBibleEntry): void {
  const place = indexOfCategory(category);
  const rows = data.bible[place] ?? [];
  const stored = rows.find((row) => row.id === id);
  if (!stored) throw new Error("Entry no longer exists.");
  if (isProtected(stored)) throw new Error("Unlock protected fields before deleting this entry.");
  // Needs the stored row, and runs only after both checks, so a refused deletion suppresses
  // nothing. For place 6 the scope is "bible-6".
  suppress(data, `bible-${place}`, stored);
  data.bible[place] = rows.filter((row) => row.id !== id);
}
