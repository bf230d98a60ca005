/*
 * Runs ages in free words through minorAge, where an empty result accepts the age and any other
 * text is the objection.
 */
import { expect, test } from "vitest";
import { minorAge } from "./age-rules";

test.each(["", "18", "18+", "24, on 3 May", "about 31", "born 3 May 1990", "300 years, looks 30", "ageless"])(
  "%j is an adult's age",
  (age) => expect(minorAge(age)).toBe(""),
);

test.each(["17", " 5", "17 years", "aged 16", "sweet 16", "a minor", "Teen", "late teenage years"])(
  "%j is no adult's age",
  (age) => expect(minorAge(age)).not.toBe(""),
);
