import { type Fields, recordOf, textOf } from "../../../kit/read";

/** Reads a host's answer to a change. With `false` the host refuses it: then this fails with the given sentence. */
export function requireAccepted(answer: unknown, refusal: string): Fields {
  if (answer === false) throw new Error(refusal);
  return recordOf(answer);
}

/** The message in a host's answer, or the given sentence if there is none. */
export const messageOr = ({ message }: Fields, otherwise: string): string => textOf(message) || otherwise;
