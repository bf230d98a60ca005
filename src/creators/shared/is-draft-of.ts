import { isBasedOn } from "../../backend/cloud-sync/versions";
import { type Fields, wordOf } from "../../kit/read";

/** Each device has given out short numbers by itself, so another device may have the same one for somebody else. */
export const isCounted = (id: unknown): boolean => /^\d{1,12}$/.test(wordOf(id));

/**
 * Whether the draft is of the creation that was begun as this one, and has this name by now. Short numbers tell it only
 * together with the name or the versions.
 */
export const isDraftOf = (draft: Fields, begun: Fields, name: unknown): boolean =>
  wordOf(begun.id) !== "" &&
  wordOf(begun.id) === wordOf(draft.id) &&
  (!isCounted(begun.id) || wordOf(name).trim() === wordOf(draft.title).trim() || isBasedOn(draft, begun));
