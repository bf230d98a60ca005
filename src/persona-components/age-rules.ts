/** Personas are adults. The simple method asks for a number, the advanced one takes any words that aren't a minor's. */
export const NOT_ADULT = "Persona ages must be 18 or older.";

export const isAdultNumber = (age: string): boolean => /^\d{1,5}$/.test(age) && Number(age) >= 18;

/** What speaks against an age in free words, or an empty text. */
export function minorAge(age: string): string {
  if (/\b(child|minor|underage|preteen|teenager|toddler|infant)\b/i.test(age)) return "Specify an adult age (18+).";
  const number = /^\d{1,2}(?!\d)/.exec(age.trim())?.[0];
  return number !== undefined && Number(number) < 18 ? "Persona must be at least 18." : "";
}
