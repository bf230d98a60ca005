import { type Fields, recordOf, textsOf } from "../kit/read";

/**
 * Whether the member has locked a stored row of a story, or some of its fields, against automatic changes. Such a row
 * can't be deleted until it is unlocked. People and relationships store their locks by field name, all other rows as a
 * list.
 */
export const isProtected = ({ locked, lockedFields, lockFields, locks }: Fields): boolean =>
  locked === true ||
  textsOf(lockedFields).length > 0 ||
  [lockFields, locks].some((byName) => Object.values(recordOf(byName)).includes(true));
