import { type Fields, recordOf, recordsOf, wordOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";

export const LIBRARY_KEY = "rerozora-draft";

/** What the device's library has of a draft that was saved to the account: under the account's id, or the draft's own. */
export const storedCharacter = (device: Store, draftId: unknown): Fields | undefined =>
  readJson(device, LIBRARY_KEY, (library) => recordsOf(recordOf(library).characters)).find(
    ({ id, creatorVersion, creatorDraft }) =>
      draftId !== undefined &&
      creatorVersion === "unified-v1" &&
      [id, recordOf(creatorDraft).id].some((known) => wordOf(known) === wordOf(draftId)),
  );
