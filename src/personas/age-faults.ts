import { minorAge } from "../creators/shared/adult-age";

/** The simple steps ask for a number. The advanced steps also take words, unless they mean a minor. */
export const NOT_ADULT = "Persona ages must be 18 or older.";

const FAULTS = { number: "Persona must be at least 18.", word: "Specify an adult age (18+)." };

/** What is wrong with an age in free words. Empty when nothing is. */
export function ageFault(age: string): string {
  const reason = minorAge(age);
  return reason ? FAULTS[reason] : "";
}
