/** Personas are adults. The simple method asks for a number, the advanced one takes any words that aren't a minor's. */
export const NOT_ADULT = "Persona ages must be 18 or older.";

export const isAdultNumber = (age: string): boolean => /^\d{1,5}$/.test(age) && Number(age) >= 18;

const MINORS = /\b(child|minor|underage|preteen|teen|teenage|teenager|toddler|infant)\b/i;

/** What speaks against an age in free words, or an empty text. */
export function minorAge(age: string): string {
  if (MINORS.test(age)) return "Specify an adult age (18+).";
  // What stands first counts ("24, on 3 May"). After words, one number of a grown-up's is enough ("born 3 May 1990").
  const numbers = age.match(/\d+/g) ?? [];
  const counted = /^\s*\d/.test(age) ? numbers.slice(0, 1) : numbers;
  const isMinor = counted.length > 0 && counted.every((digits) => digits.length < 3 && Number(digits) < 18);
  return isMinor ? "Persona must be at least 18." : "";
}
