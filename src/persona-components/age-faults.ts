import { minorAge } from "../creators/shared/adult-age";

/** The simple method asks for a number, the advanced one takes any words that aren't a minor's. */
export const NOT_ADULT = "Persona ages must be 18 or older.";

const FAULTS = { number: "Persona must be at least 18.", word: "Specify an adult age (18+)." };

/** What speaks against an age in free words, or an empty text. */
export function ageFault(age: string): string {
  const reason = minorAge(age);
  return reason ? FAULTS[reason] : "";
}
