import { type Fields, recordOf, wordOf } from "../../kit/read";

/** Short numbers were counted on each device for itself: on another, somebody else can have the same one. */
export const isCounted = (id: unknown): boolean => /^\d{1,12}$/.test(wordOf(id));

/** Whether the draft is of whoever was begun under this id. A counted one tells only together with the name. */
export const isDraftOf = (draft: Fields, begun: unknown, name: unknown): boolean =>
  wordOf(begun) !== "" &&
  wordOf(begun) === wordOf(draft.id) &&
  (!isCounted(begun) || namesOf(draft).includes(wordOf(name).trim()));

/** As it calls them now, and as they were called before. */
const namesOf = ({ title, began }: Fields): string[] =>
  [title, recordOf(recordOf(began).otherwise).title].map((name) => wordOf(name).trim());
