/*
 * Checks typing in a list by feeding letters to `typeOn` and `findLabel` as a select's list would,
 * with a made-up clock instead of real waiting.
 */
import { expect, test } from "vitest";
import { findLabel, holdsWord, NOTHING_TYPED, typeOn } from "./typed-word";

const COUNTRIES = [
  "Choose",
  "Denmark",
  "Laos",
  "Poland",
  "Portugal",
  "United Arab Emirates",
  "United Kingdom",
  "Åland",
];

/** Types letters with a pause before each, and returns the option that is then chosen. */
function typed(text: string, pause: number, from = 0): string | undefined {
  let [last, now, at] = [NOTHING_TYPED, 5000, from];
  for (const letter of text) {
    now += pause;
    const next = typeOn(last, letter, now);
    if (!next) return "pressed";
    last = next;
    // The search starts at the option chosen so far, which is why "pp" moves on: the first "p"
    // finds Poland at 3, the second starts at 4 and finds Portugal. A third wraps around to
    // Poland.
    const found = findLabel(COUNTRIES, last.word, at);
    // Without a match the choice stays, so "zz" ends on "Choose".
    if (found >= 0) at = found;
  }
  return COUNTRIES[at];
}

test.each([
  ["Portugal", 100, "Portugal"],
  ["united k", 100, "United Kingdom"],
  ["aland", 100, "Åland"],
  ["p", 100, "Poland"],
  ["pp", 100, "Portugal"],
  ["ppp", 100, "Poland"],
  ["pl", 1500, "Laos"],
  ["zz", 100, "Choose"],
  [" ", 100, "pressed"],
])("%j, a letter every %i ms, finds %s", (text, pause, country) => {
  expect(typed(text, pause)).toBe(country);
});

test("a search finds a label by the beginning of any of its words", () => {
  expect(COUNTRIES.filter((each) => holdsWord(each, "king "))).toEqual(["United Kingdom"]);
  expect(COUNTRIES.filter((each) => holdsWord(each, "land"))).toEqual([]);
});
