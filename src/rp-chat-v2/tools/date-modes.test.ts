/*
 * Checks how stored dates, including those with older modes, and stored phases are turned into
 * what the date form shows.
 */
import { expect, test } from "vitest";
import { clockOf, modeOf, phaseChoices } from "./date-modes";

// With a date, its form decides: “Spring 1023” is no calendar date, so it opens the custom
// calendar. “Unknown” wins over any date.
test.each([
  [{}, "Unknown"],
  [{ era: "2024-05-01" }, "Set a date"],
  [{ mode: "Unknown", era: "1023" }, "Unknown"],
  [{ mode: "Set a date", era: "2024-05-01" }, "Set a date"],
  [{ mode: "Exact Story Date / Era", era: "2024-05-01" }, "Set a date"],
  [{ mode: "Exact Story Date / Era", era: "Spring 1023" }, "Custom calendar"],
  [{ mode: "Before Current Story" }, "Custom calendar"],
])("a story with the date %j opens on %s", (date, mode) => expect(modeOf({ phase: "", ...date })).toBe(mode));

test("an exact time fills the time field, and a stored phase that isn't in the list becomes a choice", () => {
  // Hours end at 23, so “24:00” is no time.
  expect(["9:05", "21:30", "24:00", "Noon", ""].map(clockOf)).toEqual(["09:05", "21:30", "", "", ""]);
  // The slice skips “Not specified”, which comes first.
  expect(phaseChoices("Twilight").slice(1, 3)).toEqual(["Twilight", "Dawn"]);
  expect([phaseChoices("Noon"), phaseChoices("")].map(([, first]) => first)).toEqual(["Dawn", "Dawn"]);
});
