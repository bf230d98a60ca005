import { type Fields, recordOf, wordOf } from "../../kit/read";

/** Each device has given out short numbers by itself, so another device may have the same one for somebody else. */
export const isCounted = (id: unknown): boolean => /^\d{1,12}$/.test(wordOf(id));

/**
 * Whether the draft is of the creation that was begun under this id. For a short number, the name has to match, too.
 */
export const isDraftOf = (draft: Fields, begun: unknown, name: unknown): boolean =>
  wordOf(begun) !== "" &&
  wordOf(begun) === wordOf(draft.id) &&
  (!isCounted(begun) || namesOf(draft).includes(wordOf(name).trim()));

/** The draft's present name and the one before. */
const namesOf = ({ title, began }: Fields): string[] =>
  [title, recordOf(recordOf(began).otherwise).title].map((name) => wordOf(name).trim());
