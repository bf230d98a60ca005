import { type Fields, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { characterDesk, characterNow } from "./draft";

/**
 * Puts a character of the device's library on the desk, for both ways to write it. Whoever lay there waits among the
 * saved drafts. False when the device has no room for it: nothing has changed then.
 */
export const editStoredCharacter = (device: Store, row: Fields): boolean =>
  isBeingEdited(device, row) || characterDesk(device).open(draftOfStored(row), textOf(row.image));

/** Whoever was in the middle of this very character goes on there, unless it has been saved anew elsewhere since. */
function isBeingEdited(device: Store, { id, creatorDraft }: Fields): boolean {
  const saved = recordOf(creatorDraft);
  const draft = characterNow(device);
  const isSame = [id, saved.id].some((known) => known !== undefined && known === draft.id);
  return isSame && textOf(draft.updated) > textOf(saved.updated);
}

/** Lists carry a shortened description, so theirs comes last. */
export function draftOfStored(row: Fields): Fields {
  const draft = recordOf(row.creatorDraft);
  const first = (...texts: unknown[]) => texts.map((text) => textOf(text)).find(Boolean) ?? "";
  return {
    ...draft,
    id: row.id,
    title: first(draft.title, row.title, row.name),
    description: first(draft.description, recordOf(row.payload).description, row.description, row.summary),
  };
}
