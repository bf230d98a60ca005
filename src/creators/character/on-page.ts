import { accountStore } from "../../backend/account-store";
import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import type { OnPage } from "../shared/draft-page";
import type { Method } from "../shared/methods";
import { characterDesk, characterDraft, characterVersions } from "./draft";

/** The character that a creator page edits, joined with what was saved of them elsewhere in the meantime. */
export function characterOnPage(method: Method): OnPage {
  const versions = characterVersions(accountStore);
  return {
    kind: "character",
    method,
    versions,
    joining: versions.catchUp(),
    draft: characterDraft(accountStore, method),
    desk: characterDesk(accountStore),
    keys: CHARACTER_DRAFT_KEYS,
    listKey: CHARACTER_LIBRARY_KEY,
    headerKey: "rerozora.ui.showDecorativeHeader",
  };
}
