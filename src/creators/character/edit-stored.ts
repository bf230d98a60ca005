import { type Fields, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { editSaved } from "../shared/edit-saved";
import { asBegun } from "../shared/newer-version";
import { characterDesk, characterNow } from "./draft";
import { draftOfStored } from "./stored";

/** Puts a character of the device's library on the desk, for both ways to write it. False when there is no room. */
export function editStoredCharacter(device: Store, row: Fields): boolean {
  const picture = textOf(row.image);
  const begins = asBegun(draftOfStored(row), picture);
  return editSaved(characterDesk(device), { now: characterNow(device), row, begins, picture });
}
