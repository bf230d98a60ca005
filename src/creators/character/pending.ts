import { savePendingDrafts } from "../../backend/pending-drafts";
import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { parseJson, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { characterDesk, latestOf } from "./draft";

/** When a character's draft had to make room for another one, at sign-in for example, this puts it into My Drafts. */
export function savePendingCharacters(device: Store): void {
  const [simpleKey, sheetKey, pictureKey] = CHARACTER_DRAFT_KEYS;
  savePendingDrafts(device, simpleKey, (values) => {
    const { addDraft } = characterDesk(device);
    const [simple, sheet] = [recordOf(parseJson(values[simpleKey])), recordOf(parseJson(values[sheetKey]))];
    // Older versions of the app could leave two different characters in the two records.
    const hasRoom = !simple.id || !sheet.id || simple.id === sheet.id || addDraft(simple, "");
    return hasRoom && addDraft(latestOf(simple, sheet), textOf(values[pictureKey]));
  });
}
