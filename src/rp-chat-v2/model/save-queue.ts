import { isLostConnection } from "../../kit/reason";
import { DeletionConflict } from "./deletion-conflicts";
import type { RequestTracker } from "./request-tracker";
import { createStorySaver } from "./saving";
import { ACCOUNT_TEXTS } from "./story-texts";
import { type RpModelParts, SavedLater } from "./types";

type Timing = Required<Pick<RpModelParts, "oneAtATime" | "onceSaved">>;

/**
 * Saves changes one after another: when all earlier writes are done, and never in two tabs at the same time. Without a
 * connection, the changes are kept on the device, and `save` fails with `SavedLater`.
 *
 * `recheckLater` reads the story again a few seconds after a save. Another device may have saved the same document at
 * the same moment, and overwritten the changes.
 */
export function createSaveQueue(tracker: RequestTracker, { oneAtATime, onceSaved }: Timing) {
  const { story, queue, backend } = tracker;
  const saveChanges = createStorySaver(story, backend);
  const recheckLater = () =>
    onceSaved(
      () =>
        void tracker
          .refresh()
          .then(save)
          .catch((failure) => {
            if (failure instanceof DeletionConflict) story.reportDeletionConflictLater(failure);
          }),
    );

  async function save(): Promise<true> {
    story.keepAll();
    if (story.isSaved) return true;
    try {
      await queue.write(() => oneAtATime(`rerozora.rp.${story.id}`, saveChanges));
    } catch (failure) {
      const isKept = story.keepUnsaved();
      if (failure instanceof DeletionConflict) story.emit();
      throw isKept && isLostConnection(failure) ? new SavedLater(ACCOUNT_TEXTS.later, { cause: failure }) : failure;
    }
    story.keepUnsaved();
    story.emit();
    recheckLater();
    return true;
  }

  return { save, recheckLater };
}
