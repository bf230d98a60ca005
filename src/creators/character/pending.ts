import { savePendingDrafts } from "../../backend/pending-drafts";
import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { parseJson, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { characterDesk, latestOf } from "./draft";

/** When a character's draft had to make room for another one, at sign-in for example, this puts it into My Drafts. */
export function savePendingCharacters(device: Store): void {
  const [simple, sheet, picture] = CHARACTER_DRAFT_KEYS;
  savePendingDrafts(device, simple, (values) => {
    const { addDraft } = characterDesk(device);
    const [lines, whole] = [recordOf(parseJson(values[simple])), recordOf(parseJson(values[sheet]))];
    // Older versions of the app could leave two different characters in the two records.
    const isParted = !lines.id || !whole.id || lines.id === whole.id || addDraft(lines, "");
    return isParted && addDraft(latestOf(lines, whole), textOf(values[picture]));
  });
}
