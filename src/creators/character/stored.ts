import { type Fields, recordOf, recordsOf, textOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";
import { type Creation, storedRow, withRow } from "../shared/private-save";

const LIBRARY_KEY = "rerozora-draft";

const charactersOf = (device: Store): Fields[] =>
  readJson(device, LIBRARY_KEY, (library) => recordsOf(recordOf(library).characters));

/** What the device's library has of a character that was saved to the account. */
export const storedCharacter = (device: Store, draftId: unknown): Fields | undefined =>
  storedRow(charactersOf(device), draftId);

/** Puts a saved character into the library. False when the device has no room for it. */
export function keepCharacter(device: Store, creation: Creation & { id: string }): boolean {
  const { payload, title, summary } = creation;
  const row = {
    ...creation,
    name: title,
    description: textOf(payload.description) || summary,
    role: textOf(recordOf(recordOf(payload.fields).identity).occupation),
    ownedByUser: true,
    status: "saved",
  };
  return changeLibrary(device, ({ characters, ...library }) => ({
    ...library,
    characters: withRow(Array.isArray(characters) ? characters : [], row),
  }));
}

/** Makes one change to the library read afresh. */
export const changeLibrary = (device: Store, change: (library: Fields) => Fields): boolean =>
  changeJson(
    device,
    LIBRARY_KEY,
    (value) => ({ characters: [], selected: [], recent: [], ...recordOf(value) }),
    change,
  ) !== null;
