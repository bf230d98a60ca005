import { type Fields, recordOf, textOf, wordOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { asBegun, isUnsaved } from "../shared/newer-version";
import { characterDesk, characterNow } from "./draft";
import { draftOfStored } from "./stored";

/**
 * Puts a character of the device's library on the desk, for both ways to write it, with what was changed and not saved
 * yet. Whoever lay there waits among the saved drafts. False when the device has no room for it: nothing has changed then.
 */
export function editStoredCharacter(device: Store, row: Fields): boolean {
  const desk = characterDesk(device);
  const saved = recordOf(row.creatorDraft);
  const isLeft = (draft: Fields, picture: string) =>
    [row.id, saved.id].some((known) => known !== undefined && wordOf(known) === draft.id) &&
    isUnsaved(draft, picture, saved);
  if (isLeft(characterNow(device), desk.picture())) return true;
  const left = desk.aside().find(({ draft, picture }) => isLeft(draft, picture));
  const picture = textOf(row.image);
  return left ? desk.open(left.draft, left.picture) : desk.open(asBegun(draftOfStored(row), picture), picture);
}
