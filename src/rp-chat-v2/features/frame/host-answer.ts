import { type Fields, recordOf, textOf } from "../../../kit/read";

/** What a host answers to a change. `false` refuses it, and fails with this sentence. */
export function accepted(answer: unknown, refusal: string): Fields {
  if (answer === false) throw new Error(refusal);
  return recordOf(answer);
}

/** What a host says of it, or else this. */
export const saidOf = ({ message }: Fields, otherwise: string): string => textOf(message) || otherwise;
