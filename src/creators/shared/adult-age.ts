/**
 * Personas and characters are adults. Ages are written in free words, so this reads them as a person would: the first
 * number that isn't part of a date is the age, and some words always mean a minor.
 */
export function minorAge(age: string): "number" | "word" | null {
  if (MINORS.test(age) || SMALL_NUMBER.test(age)) return "word";
  const [first] = age.replace(THOUSANDS, "").replace(NO_YEARS, " ").match(/\d+/) ?? [];
  return first !== undefined && Number(first) < 18 ? "number" : null;
}

/** An age in digits alone. */
export const isAdultNumber = (age: string): boolean => /^\d{1,5}$/.test(age) && Number(age) >= 18;

const MINORS =
  /\b(child|minor|underage|preteen|teen|teenage|teenager|toddler|infant|thirteen|fourteen|fifteen|sixteen|seventeen)\b/i;
/** On their own, these words are an age. In a longer text they can be part of “ten thousand years”. */
const SMALL_NUMBER = /^\W*(one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve)(\W+years?(\W+old)?)?\W*$/i;

/** A space separates thousands only at the end or before “years”: “16 180 cm” are two numbers. */
const THOUSANDS = /(?<=\d)([.,]|\s(?=\d{3}\s*($|years?\b|yrs?\b)))(?=\d{3}\b)/gi;
const MONTH =
  "(jan(uary)?|feb(ruary)?|mar(ch)?|apr(il)?|may|june?|july?|aug(ust)?|sept?(ember)?|oct(ober)?|nov(ember)?|dec(ember)?)";
/** Dates, and numbers that count something longer than years. */
const NO_YEARS = new RegExp(
  [
    `\\d+(st|nd|rd|th)?\\s+(of\\s+)?${MONTH}\\b([\\s,]+\\d{4})?`,
    `\\b${MONTH}\\s+\\d{1,2}(st|nd|rd|th)?\\b([\\s,]+\\d{4})?`,
    "\\d+[./-]\\d+[./-]\\d+",
    "\\bborn\\s+(in\\s+)?\\d{4}",
    "\\d+(st|nd|rd|th)\\s+(century|life|incarnation|reincarnation|generation)\\b",
    "\\d+([.,]\\d+)?\\s*(hundred|thousand|million|billion|century|centuries|millennium|millenniums|millennia)\\b",
  ].join("|"),
  "gi",
);
