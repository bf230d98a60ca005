/*
 * Pins the values at which the short forms of numbers, times and badges change.
 */
import { expect, it } from "vitest";
import { badgeCount, count, rel } from "./format";

it.each([
  [null, "—"],
  [999, "999"],
  [1500, "1.5k"],
  [9999, "10.0k"],
  [10_000, "10k"],
  [12_345, "12k"],
])("counts %s as %s", (number, text) => expect(count(number)).toBe(text));

it("says how long ago, and changes the unit at the right second", () => {
  // Months count from 0, so this is noon on 20 May, local time. Seven days (604,800 seconds)
  // earlier is 13 May, hence the 13 expected below, whatever the locale's order of day and month.
  const now = new Date(2026, 4, 20, 12).getTime();
  const ago = (seconds: number) => rel(new Date(now - seconds * 1000).toISOString(), now);
  expect([59, 60, 3599, 86_399, 604_799].map(ago)).toEqual(["now", "1m", "59m", "23h", "6d"]);
  expect(ago(604_800)).toMatch(/13/);
  expect(rel("", now)).toBe("");
});

it("a badge is empty for 0 and never longer than “99+”", () => {
  expect([undefined, 0, 99, 100].map(badgeCount)).toEqual(["", "", "99", "99+"]);
});
