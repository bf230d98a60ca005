import { jsonCopy, sameJson } from "../../kit/json";
import { type Fields, recordOf } from "../../kit/read";
import { BIBLE_KEYS } from "./categories";
import { withKnownIds } from "./known-rows";
import { changedDetails } from "./persona-details";
import { rebase, rebaseLines } from "./rebase";
import { KNOWLEDGE, knowledgeCategory, storedCastMember, storedEntry } from "./rows";
import { sceneToSave } from "./scene-document";
import type { MemoryRecord, StoryState } from "./story-data";
import { readStory } from "./story-state";

/**
 * What a save sends. `base` is the state that the server last confirmed, `mine` the one to be saved. Nothing here
 * calls the server.
 */
export const DOCUMENTS = ["scene", "world_bible", "relationship", "knowledge"] as const;
export type DocumentType = (typeof DOCUMENTS)[number];

/** The fields that each document holds. */
export const FIELDS_OF: Record<DocumentType, readonly (keyof StoryState)[]> = {
  scene: [
    "sceneTitle",
    "sceneNotes",
    "sceneEnvironment",
    "sceneLocks",
    "sceneRevision",
    "currentSceneId",
    "locationId",
    "sceneStatus",
    "sceneThreads",
    "checkpoints",
    "scenario",
    "location",
    "threads",
    "art",
    "backgroundArt",
    "background",
    "date",
    "portraits",
    "settings",
  ],
  world_bible: ["cast", "bible", "timeline"],
  relationship: ["relationships"],
  knowledge: ["knowledge"],
};

const differs = (base: StoryState, mine: StoryState) => (field: keyof StoryState) =>
  !sameJson(base[field], mine[field]);

export const documentDiffers = (type: DocumentType, base: StoryState, mine: StoryState): boolean =>
  FIELDS_OF[type].some(differs(base, mine)) ||
  (type === "scene" && changedDetails(base.persona, mine.persona) !== null);

/** The changes of the RP's own row, in the order in which they are sent. */
export function rowPatches(base: StoryState, mine: StoryState): Fields[] {
  const { id, name } = mine.persona;
  const patches: Fields[] = [];
  if (base.persona.id !== id || base.persona.name !== name) patches.push({ persona_id: id, persona_name: name });
  if (["title" as const, "settings" as const].some(differs(base, mine))) {
    patches.push({
      ...(base.title === mine.title ? {} : { title: mine.title }),
      ...(base.settings.length === mine.settings.length ? {} : { reply_length: mine.settings.length }),
    });
  }
  return patches;
}

/** Pictures are stored by their address; one chosen on the device has to be uploaded first. */
export const holdsPictureData = ({ art, backgroundArt, portraits }: StoryState): boolean =>
  [art, backgroundArt, ...Object.values(portraits)].some((picture) => String(picture).startsWith("data:"));

/**
 * The whole document to store: what the server has now (`bundle`, read just before), with the member's changes laid
 * over it. The story's continuity goes on writing the same documents, and must find its own words again.
 */
export function documentToSave(type: DocumentType, base: StoryState, mine: StoryState, bundle: Fields): Fields {
  const stored = jsonCopy(recordOf(recordOf(bundle.state)[type]));
  const result = laidOver(FIELDS_OF[type], base, mine, withKnownIds(base, readStory(bundle)));
  return DOCUMENT_OF[type](stored, result, base, mine);
}

/** The story as it is now, with the member's changes of these fields. */
export function laidOver(
  fields: readonly (keyof StoryState)[],
  base: StoryState,
  mine: StoryState,
  now: StoryState,
): StoryState {
  const laid = fields.map((field) => {
    const value =
      field === "threads"
        ? rebaseLines(base.threads, mine.threads, now.threads)
        : rebase(base[field], mine[field], now[field]);
    return [field, value];
  });
  return { ...now, ...Object.fromEntries(laid) };
}

type Writer = (stored: Fields, result: StoryState, base: StoryState, mine: StoryState) => Fields;

const DOCUMENT_OF: Record<DocumentType, Writer> = {
  scene: sceneToSave,
  world_bible: worldToSave,
  relationship: (stored, { relationships }) => ({ ...stored, items: relationships }),
  knowledge(stored, { knowledge }) {
    const rowsOf = (category: string) => knowledge.filter((row) => knowledgeCategory(row) === category);
    return {
      ...stored,
      ...Object.fromEntries(KNOWLEDGE.map((category) => [category, rowsOf(category).map(storedEntry)])),
    };
  },
};

function worldToSave(stored: Fields, result: StoryState, base: StoryState, mine: StoryState): Fields {
  const world = { ...stored };
  BIBLE_KEYS.forEach((key, place) => {
    if (!sameJson(base.bible[place], mine.bible[place])) world[key] = (result.bible[place] ?? []).map(storedEntry);
  });
  // Cast and timeline have screens of their own, whose word counts more than that of the same list in the World Bible.
  if (!sameJson(base.cast, mine.cast)) world.characters = result.cast.map(storedCastMember);
  if (!sameJson(base.timeline, mine.timeline)) world.story_timeline = result.timeline.map(storedEntry);
  return world;
}

export type MemoryStep = { does: "delete"; id: string } | { does: "add" | "update"; memory: MemoryRecord };

/** Deletions first, then what is new or changed, in the member's order. */
export function memorySteps(base: readonly MemoryRecord[], mine: readonly MemoryRecord[]): MemoryStep[] {
  const before = new Map(base.map((memory) => [memory.id, memory]));
  const kept = new Set(mine.map(({ id }) => id));
  return [
    ...base.filter(({ id }) => !kept.has(id)).map(({ id }) => ({ does: "delete" as const, id })),
    ...mine
      .filter((memory) => !sameJson(before.get(memory.id), memory))
      .map((memory) => ({ does: before.has(memory.id) ? ("update" as const) : ("add" as const), memory })),
  ];
}
