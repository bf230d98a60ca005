import { accountStore } from "../../backend/account-store";
import { withFieldsLocked } from "../../kit/busy";
import { durableDeviceStore } from "../../kit/durable-store";
import { html } from "../../kit/html";
import { tabStore } from "../../kit/storage";
import type { DraftPage } from "../shared/draft-page";
import { readyBackend, type SaveAnswer, saveButton } from "../shared/save-button";
import { chooserReturnAddress } from "./chooser-return";
import { type CharacterSave, saveCharacter } from "./save";
import { saveToStory, studioVisit } from "./studio";

/** The button that saves a finished character to the account, or into the story from which it was opened. */
export function characterSaveButton(
  root: HTMLElement,
  given: Pick<CharacterSave, "draft" | "desk" | "method"> & {
    page: DraftPage;
    /** Checks the page's own fields. */
    check?(): boolean;
    faults(): readonly string[];
  },
): void {
  const { draft, desk, page, faults } = given;

  async function save(): Promise<SaveAnswer> {
    const found = faults();
    if (found.length > 0) throw new Error(found.join(" "));
    const backend = await readyBackend();
    const visit = studioVisit(tabStore);
    if (visit) {
      draft.flush();
      const before = page.changes();
      const hasConflict = await saveToStory(backend, visit, {
        draft: draft.now(),
        desk,
        tab: tabStore,
        device: durableDeviceStore,
      });
      // The member may have changed something during the save, such as the picture.
      const isWhole = !hasConflict && page.changes() === before;
      return isWhole ? { nextPage: visit.wayBack } : { done: savedToStory(visit.wayBack, hasConflict) };
    }
    if (draft.now().story) throw new Error(OF_A_STORY);
    const { creation, news } = await saveCharacter({ ...given, backend, device: accountStore, tab: tabStore });
    return { nextPage: chooserReturnAddress(accountStore, tabStore, creation.id), news };
  }

  // After a save into a story the member is taken back there, and would lose what they type during the save.
  saveButton(root, page, () => (studioVisit(tabStore) ? withFieldsLocked(root, save) : save()), given.check);
}

const savedToStory = (wayBack: string, hasConflict: boolean) =>
  html`Saved to the story. ${hasConflict ? CONFLICT : ""} <a href="${wayBack}">Back to the RP</a>.`;

const CONFLICT =
  "The same text was also changed on another device. The story now has your version, and the other one is in My Drafts.";

const OF_A_STORY =
  "This character belongs to a story you opened in another tab, so save them there. If you’ve closed that tab, choose Save Draft, then resume them from My Drafts as a character of your own. What you were writing before is there too.";
