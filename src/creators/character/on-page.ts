/*
 * Gathers what a creator page needs to edit the current character: its desk, its draft and the
 * storage keys that belong to it.
 */
import { accountStore } from "../../backend/account-store";
import { CHARACTER_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import type { EditedCreation } from "../shared/draft-page";
import type { Method } from "../shared/methods";
import { characterDesk, characterDraft } from "./draft";

/** The character that a creator page edits, or a newer version that was saved elsewhere. */
export function characterOnPage(method: Method): EditedCreation {
  // Comes first, because making the desk already separates two different characters and updates
  // older drafts.
  const desk = characterDesk(accountStore);
  return {
    kind: "character",
    method,
    desk,
    news: desk.catchUp(),
    draft: characterDraft(accountStore, method),
    keys: CHARACTER_DRAFT_KEYS,
    listKey: CHARACTER_LIBRARY_KEY,
    headerKey: "rerozora.ui.showDecorativeHeader",
  };
}
