import { accountStore } from "../../backend/account-store";
import { tabStore } from "../../kit/storage";
import type { DraftPage } from "../shared/draft-page";
import { connected, saveButton } from "../shared/save-button";
import { wayToChooser } from "./after-save";
import { type CharacterSave, saveCharacter } from "./save";
import { noteSavedToStory, saveToStory, studioVisit } from "./studio";

/** The button that saves a character for good: to the account, or into the story from which it was opened. */
export function savesCharacter(
  root: HTMLElement,
  given: Pick<CharacterSave, "draft" | "desk" | "method"> & { page: DraftPage; faults(): readonly string[] },
): void {
  const { draft, desk, page, faults } = given;

  /** Answers where the member goes next; null when they stay. */
  async function save(): Promise<string | null> {
    const found = faults();
    if (found.length > 0) throw new Error(found.join(" "));
    const backend = await connected();
    const visit = studioVisit(tabStore);
    if (visit) {
      const written = { draft: draft.now(), picture: desk.picture() };
      await saveToStory(backend, visit, written);
      noteSavedToStory(tabStore, written);
      return visit.wayBack;
    }
    const id = await saveCharacter({ ...given, backend, device: accountStore, tab: tabStore });
    return wayToChooser(accountStore, tabStore, id);
  }

  saveButton(root, page, save);
}
