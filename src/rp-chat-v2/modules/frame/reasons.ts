import { causeOf, reasonOf } from "../../../kit/reason";

/** Turns a failure into a sentence for the member. */
export type Reason = (failure: unknown) => string;

/** The reason that the failure gives. If it gives none, or if the connection was lost, it is the given sentence. */
export const reasonOr =
  (otherwise: string): Reason =>
  (failure) =>
    reasonOf(failure, otherwise);

/** The same, but a lost connection is named as the reason. */
export const causeOr =
  (otherwise: string): Reason =>
  (failure) =>
    causeOf(failure, otherwise);
