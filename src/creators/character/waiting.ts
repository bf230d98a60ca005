import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { shelveWaitingDrafts } from "../../backend/waiting-drafts";
import { parseJson, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { characterDesk, latestOf } from "./draft";

/** Members who signed in while they were writing find their older character among the saved drafts. */
export function takeWaitingCharacters(device: Store): void {
  const [simple, sheet, picture] = CHARACTER_DRAFT_KEYS;
  shelveWaitingDrafts(device, simple, (values) => {
    const draft = latestOf(recordOf(parseJson(values[simple])), recordOf(parseJson(values[sheet])));
    return characterDesk(device).shelve(draft, textOf(values[picture]));
  });
}
