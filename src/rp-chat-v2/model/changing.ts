import { DeletionConflict, deletedSince, isBack } from "./deletion-conflicts";
import type { OpenStory } from "./open-story";
import type { RpData } from "./story-data";
import { SavedLater } from "./types";

/** Makes one change of the story and saves it. If the service refuses, only this change is undone. */
export function createStoryChanger(story: OpenStory, save: () => Promise<unknown>) {
  return async (make: (data: RpData) => void): Promise<"saved" | "later"> => {
    const { id } = story;
    const before = story.state();
    try {
      make(story.data);
    } catch (refusal) {
      story.undo(before, story.state());
      throw refusal;
    }
    const after = story.state();
    story.allowResaves();
    const unmarkDrafts = story.markDraftsSaving();
    try {
      await save();
      return "saved";
    } catch (failure) {
      if (failure instanceof SavedLater) return "later";
      story.updateMemoryIds(before, after);
      if (failure instanceof DeletionConflict) {
        if (isBack(deletedSince(before, after), story.data)) throw failure;
        // The row that stays was deleted by an earlier change.
        story.reportDeletionConflictLater(failure);
        return "saved";
      }
      if (story.id !== id) throw failure;
      // A save sends the changes of all screens. The service may have refused another one.
      if (story.hasSaved(before, after)) return "saved";
      story.undo(before, after);
      story.keepUnsaved();
      story.emit();
      throw failure;
    } finally {
      unmarkDrafts();
    }
  };
}
