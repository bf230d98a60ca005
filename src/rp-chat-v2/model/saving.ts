import { refusedTheRequest, wasRefused } from "../../account/refused";
import { sameJson } from "../../kit/json";
import { recordOf } from "../../kit/read";
import { rebase } from "../../kit/rebase";
import { readCurrentRp } from "../../service/current-rp";
import {
  addMemory,
  deleteMemory,
  readRp,
  type StoredRp,
  saveDocument,
  Unconfirmed,
  updateMemory,
  updateRp,
} from "../../service/playing";
import { withSaveName } from "../../service/save-names";
import type { Service } from "../../service/service";
import { DeletionConflict, deletedSince } from "./deletion-conflicts";
import { DOCUMENTS } from "./documents";
import type { OpenStory } from "./open-story";
import { readMemories, storedMemory } from "./rows";
import { RP_ROW } from "./rp-fields";
import { changedDocuments, changedMemories, documentToSave, replacesStored, rowPatches } from "./save-plan";
import type { MemoryRecord } from "./story-data";
import { isWhole, wholeAnswer } from "./whole-answer";

/**
 * Returns the function that saves what the member has changed: the RP's own row, then each document, then the memories.
 *
 * After a failure only the stored story can tell how far the save has come. So the next one reads the story first, and
 * sends only what is missing. A save fails with `DeletionConflict` if everything is saved but a deleted row has to
 * stay.
 */
export function createStorySaver(story: OpenStory, service: Service): () => Promise<void> {
  return async function save(): Promise<void> {
    const rpId = story.id;
    let reading: Promise<StoredRp> | undefined;
    const stored = () => {
      reading ??= readWhole(rpId);
      return reading;
    };
    const { synced, data } = story;
    const canConflict =
      story.hasUnansweredSave || replacesStored(synced, data) || deletedSince(synced, data).length > 0;
    if (canConflict) story.holdBackConflicts(await stored());
    const base = story.synced;
    const now = story.state();
    const types = changedDocuments(base, now);
    // Another device may change a memory while the documents are being saved. So the memories follow in a save of their
    // own, which reads the story again.
    const memoriesFollow = types.length > 0 && !sameJson(base.memories, now.memories);
    const mine = memoriesFollow ? { ...now, memories: base.memories } : now;
    try {
      story.recordSave({ ...RP_ROW, memories: true }, mine);
      for (const patch of rowPatches(base, mine)) await updateRp(service, rpId, patch);
      for (const type of types) {
        const read = await stored();
        const payload = withSaveName(documentToSave(type, base, mine, read), recordOf(read.state[type]));
        story.recordSave(DOCUMENTS[type], mine, type, payload);
        await saveDocument(service, rpId, type, payload);
        story.confirm(type, payload);
      }
      await saveMemories(rpId, base.memories, mine.memories, stored);
    } catch (failure) {
      if (wasRefused(failure)) await recheck(rpId).catch(() => {});
      throw failure;
    }
    story.confirmSent(mine);
    if (memoriesFollow) return save();
    const { notDeleted } = story;
    if (notDeleted.length === 0) return;
    story.notDeleted = [];
    throw new DeletionConflict(notDeleted);
  };

  /** Reads the RP. If a part of it is missing in the answer, asks once more before it falls back on an older copy. */
  async function readWhole(rpId: string): Promise<StoredRp> {
    const read = await readCurrentRp(service, rpId);
    return wholeAnswer(isWhole(read, story.stored) ? read : await readCurrentRp(service, rpId), story.stored);
  }

  async function recheck(rpId: string): Promise<void> {
    story.reconcileSaves(wholeAnswer(await readRp(service, rpId), story.stored));
  }

  async function saveMemories(
    rpId: string,
    base: readonly MemoryRecord[],
    mine: readonly MemoryRecord[],
    stored: () => Promise<StoredRp>,
  ): Promise<void> {
    const { gone, written } = changedMemories(base, mine);
    for (const { id } of gone) await deleteMemory(service, id);
    for (const memory of written) {
      const before = base.find(({ id }) => id === memory.id);
      const now = before && readMemories((await stored()).memories).find(({ id }) => id === memory.id);
      if (now) await updateMemory(service, memory.id, storedMemory(rebase(before, memory, now)));
      else if (!story.wasStored(memory) || !(await updateUnlistedMemory(await stored(), memory)))
        story.renameMemory(memory.id, await addMemory(service, rpId, storedMemory(memory)));
    }
  }

  /**
   * Tries to change a memory that the service's list lacks, since a long list is cut off at its end. Returns false if
   * the service doesn't have the memory at all. Then another device has deleted it, and it is added again, so that the
   * member's words aren't lost.
   */
  async function updateUnlistedMemory({ memories = [] }: StoredRp, memory: MemoryRecord): Promise<boolean> {
    if (memories.length < MAX_LIST_LENGTH) return false;
    try {
      await updateMemory(service, memory.id, storedMemory(memory));
      return true;
    } catch (failure) {
      if (refusedTheRequest(failure) || failure instanceof Unconfirmed) return false;
      throw failure;
    }
  }
}

/** The service returns no more memories than this. A shorter list has them all. */
const MAX_LIST_LENGTH = 1000;
