import type { OpenStory } from "./open-story";
import { deletedSince, isBack, Spared } from "./spared";
import type { RpData } from "./story-data";
import { SavedLater } from "./types";

/** Makes one change of the story and saves it. If the service refuses, only this change is undone. */
export function changingOver(story: OpenStory, save: () => Promise<unknown>) {
  return async (make: (data: RpData) => void): Promise<"saved" | "later"> => {
    const { id } = story;
    const before = story.state();
    try {
      make(story.data);
    } catch (refusal) {
      story.takeBack(before, story.state());
      throw refusal;
    }
    const after = story.state();
    story.insist();
    const giveBack = story.takeTyped();
    try {
      await save();
      return "saved";
    } catch (failure) {
      if (failure instanceof SavedLater) return "later";
      if (failure instanceof Spared) {
        if (isBack(deletedSince(before, after), story.data)) throw failure;
        // The row that stays was deleted by an earlier change. The next save tells the member.
        story.isSpared = true;
        return "saved";
      }
      if (story.id !== id) throw failure;
      // A save sends the changes of all screens. The service may have refused another one.
      if (story.hasSaved(before, after)) return "saved";
      story.takeBack(before, after);
      story.keepUnsaved();
      story.emit();
      throw failure;
    } finally {
      giveBack();
    }
  };
}
