import { causeOf, reasonOf } from "../../../kit/reason";

/** Finds the words for a failure. */
export type Reason = (failure: unknown) => string;

/** Why it failed, or this sentence where nobody says. It also stands for a lost connection. */
export const reasonOr =
  (otherwise: string): Reason =>
  (failure) =>
    reasonOf(failure, otherwise);

/** The same, but a lost connection is called one. */
export const causeOr =
  (otherwise: string): Reason =>
  (failure) =>
    causeOf(failure, otherwise);
