import { sameJson } from "../../kit/json";
import { type Fields, recordOf } from "../../kit/read";
import type { StoredRp } from "../../service/playing";
import { DOCUMENTS } from "./documents";
import { withKnownIds } from "./known-rows";
import { RP_ROW } from "./rp-fields";
import { fieldsDiffer, writeFields } from "./stored-field";
import type { MemoryRecord, StoryState } from "./story-data";
import { readStory } from "./story-state";

/**
 * What a save sends. `base` is the state that the server last confirmed, `mine` the one to be saved. Nothing here calls
 * the server.
 */

/** The changes of the RP's own row. The persona is sent first, in a patch of its own. */
export function rowPatches(base: StoryState, mine: StoryState): Fields[] {
  const { persona, ...others } = RP_ROW;
  return [{ persona }, others]
    .filter((table) => fieldsDiffer(table, base, mine))
    .map((table) => writeFields(table, {}, base, mine, base));
}

export type DocumentType = keyof typeof DOCUMENTS;

export const changedDocuments = (base: StoryState, mine: StoryState): DocumentType[] =>
  (Object.keys(DOCUMENTS) as DocumentType[]).filter((type) => fieldsDiffer(DOCUMENTS[type], base, mine));

/**
 * The whole document to store: what the server has now (`stored`, read just before), with the member's changes merged
 * into it. The service adds to the same documents as the story goes on, and its own entries must stay.
 */
export const documentToSave = (type: DocumentType, base: StoryState, mine: StoryState, stored: StoredRp): Fields =>
  writeFields(DOCUMENTS[type], recordOf(stored.state[type]), base, mine, withKnownIds(base, readStory(stored)));

/** Memories are saved one by one: first the deleted ones, then those that are new or changed, in the member's order. */
export function changedMemories(base: readonly MemoryRecord[], mine: readonly MemoryRecord[]) {
  const before = new Map(base.map((memory) => [memory.id, memory]));
  const kept = new Set(mine.map(({ id }) => id));
  return {
    gone: base.filter(({ id }) => !kept.has(id)),
    written: mine.filter((memory) => !sameJson(before.get(memory.id), memory)),
  };
}

/** Whether the save would replace a document or a memory, which another device may have changed. */
export const replacesStored = (base: StoryState, mine: StoryState): boolean =>
  changedDocuments(base, mine).length > 0 ||
  changedMemories(base.memories, mine.memories).written.some(({ id }) => base.memories.some((each) => each.id === id));
