import { type Fields, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { editSaved } from "../shared/edit-saved";
import { characterDesk, characterNow } from "./draft";
import { draftOfStored } from "./stored";

/**
 * Opens a character of the device's library as the current draft, for the simple page and for the steps. Returns false
 * when the device has no room.
 */
export function editStoredCharacter(device: Store, row: Fields): boolean {
  const picture = textOf(row.image);
  return editSaved(characterDesk(device), { now: characterNow(device), row, begins: draftOfStored(row), picture });
}
