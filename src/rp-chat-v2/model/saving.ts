import { jsonCopy } from "../../kit/json";
import { type Fields, recordOf, wordOf } from "../../kit/read";
import { knownMemories } from "./memories";
import type { OpenStory } from "./open-story";
import { changedDetails } from "./persona-details";
import { storedMemory } from "./rows";
import {
  DOCUMENTS,
  type DocumentType,
  documentDiffers,
  documentToSave,
  FIELDS_OF,
  holdsPictureData,
  memorySteps,
  rowPatches,
} from "./save-plan";
import type { MemoryRecord, StoryState } from "./story-data";
import { readStory } from "./story-state";
import type { RpBackend } from "./types";

/**
 * Writes what the member changed, group by group. `synced` advances with everything that the server confirms, so that
 * whatever a failure leaves over, and only that, is written by the next save.
 */
export function savingOver(story: OpenStory, backend: RpBackend): () => Promise<void> {
  /** The last save ended in a failure, which may have come after its work was done. */
  let inDoubt = false;

  return async () => {
    const rpId = story.id;
    let read: Promise<Fields> | undefined;
    const stored = () => {
      read ??= backend.bundle(rpId).then(({ rawBundle }) => rawBundle);
      return read;
    };
    if (inDoubt || story.unanswered.size > 0) {
      const { memories } = readStory(await stored());
      story.synced.memories = knownMemories(story.synced.memories, story.data.memories, memories, story.unanswered);
    }

    inDoubt = true;
    const base = { ...story.synced };
    const mine: StoryState = jsonCopy(story.data);
    await saveRow(rpId, base, mine);
    for (const type of DOCUMENTS) {
      if (documentDiffers(type, base, mine)) await saveDocument(rpId, type, base, mine, stored);
    }
    await saveMemories(rpId, mine.memories);
    inDoubt = false;
  };

  async function saveRow(rpId: string, base: StoryState, mine: StoryState): Promise<void> {
    for (const patch of rowPatches(base, mine)) await write("update_rp", { id: rpId, patch });
    const { id, name } = mine.persona;
    const detailsWait = changedDetails(base.persona, mine.persona) !== null;
    story.synced.persona = detailsWait ? { ...(base.persona.id === id ? base.persona : {}), id, name } : mine.persona;
    story.synced.title = mine.title;
  }

  async function saveDocument(
    rpId: string,
    type: DocumentType,
    base: StoryState,
    mine: StoryState,
    stored: () => Promise<Fields>,
  ): Promise<void> {
    if (type === "scene" && holdsPictureData(mine)) {
      throw new Error("Upload the image before saving its story reference.");
    }
    const payload = documentToSave(type, base, mine, await stored());
    const answer = await backend.edge("zeduzururizi-core", "save_state", { rp_id: rpId, doc_type: type, payload });
    if (recordOf(answer).ok !== true) throw new Error(`The server did not confirm the saved ${type}.`);
    story.confirm(type, payload);
    for (const field of FIELDS_OF[type]) Object.assign(story.synced, { [field]: mine[field] });
    if (type === "scene") story.synced.persona = mine.persona;
  }

  async function saveMemories(rpId: string, mine: MemoryRecord[]): Promise<void> {
    for (const step of memorySteps(story.synced.memories, mine)) {
      if (step.does === "delete") {
        await write("delete_memory", { id: step.id });
        story.synced.memories = story.synced.memories.filter(({ id }) => id !== step.id);
        continue;
      }
      const { memory } = step;
      const before = memory.id;
      if (step.does === "add") story.unanswered.set(before, memory);
      const answer =
        step.does === "add"
          ? await write("add_memory", { rp_id: rpId, memory: storedMemory(memory) })
          : await write("update_memory", { id: before, patch: storedMemory(memory) });
      const id = wordOf(recordOf(answer).id);
      if (!id) throw new Error("The server did not confirm the saved memory.");
      story.unanswered.delete(before);
      memory.id = id;
      for (const shown of story.data.memories) if (shown.id === before) shown.id = id;
      story.synced.memories = [...story.synced.memories.filter((known) => known.id !== id), memory];
    }
    story.synced.memories = mine;
  }

  function write(action: string, input: Fields): Promise<unknown> {
    return backend.edge("zeduzururizi-write", action, input);
  }
}
