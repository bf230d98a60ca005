/*
 * Checks that `minorAge` returns null for adult ages and for texts without a usable number, and a
 * reason for minors.
 */
import { expect, test } from "vitest";
import { minorAge } from "./adult-age";

// “May 3rd, 1990” is removed as a date, which leaves no number; “1,200” loses its comma and counts
// as 1200.
test.each([
  ...["", "18", "18+", "24, on 3 May", "about 31", "born 3 May 1990", "May 3rd, 1990", "03/05/1990", "120 years"],
  ...["300 years, looks 30", "1,200", "ten thousand years", "born in the 17th century", "ageless"],
  ...[
    "2 centuries",
    "3 millennia",
    "12 thousand years",
    "1.5 million",
    "1 000",
    "12\u202f500 years",
    "Adult (2nd life)",
  ],
])("%j is an adult's age", (age) => expect(minorAge(age)).toBeNull());

// “2 centuries” is removed, so 12 is the first number left. In “16 180 cm” the space separates two
// numbers, so 16 counts.
test.each([
  ...[
    "17",
    " 5",
    "000017",
    "17 yrs",
    "aged 16",
    "maybe 16",
    "just 16, looks 25",
    "born 2010, 16 years old",
    "16 in May",
  ],
  ...["16 180 cm", "16, in her 2nd life", "2 centuries, in the body of a 12-year-old", "1 decade", "5 years, 300 days"],
  ...["a minor", "Teen", "late teenage years", "Sixteen", "seventeen years old", "twelve", "ten years old"],
])("%j is no adult's age", (age) => expect(minorAge(age)).not.toBeNull());
