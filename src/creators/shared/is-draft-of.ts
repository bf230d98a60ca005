import { isBasedOn } from "../../backend/cloud-sync/versions";
import { type Fields, looseTextOf } from "../../kit/read";

/** Devices have counted their creations separately, so two of them may have used the same short number. */
export const isShortNumber = (id: unknown): boolean => /^\d{1,12}$/.test(looseTextOf(id));

/**
 * Whether the draft belongs to a creation with this name, which began as the draft `begun`. For short numbers, the same
 * id isn't enough: the name has to be the same too, or one version has to be based on the other.
 */
export const isDraftOf = (draft: Fields, begun: Fields, name: unknown): boolean =>
  looseTextOf(begun.id) !== "" &&
  looseTextOf(begun.id) === looseTextOf(draft.id) &&
  (!isShortNumber(begun.id) || looseTextOf(name).trim() === looseTextOf(draft.title).trim() || isBasedOn(draft, begun));
