import { type Fields, recordOf, textsOf } from "../kit/read";

/**
 * Whether a member protects a stored row of a story, or some of it, from automatic changes. People and relationships
 * list their locks by name; all others have a list of them. It is deleted only once its member has unlocked it.
 */
export const isProtected = ({ locked, lockedFields, lockFields, locks }: Fields): boolean =>
  locked === true ||
  textsOf(lockedFields).length > 0 ||
  [lockFields, locks].some((byName) => Object.values(recordOf(byName)).includes(true));
