/*
 * Compares pairs of values as JSON would write them, including undefined fields, field order and
 * dates.
 */
import { expect, test } from "vitest";
import { sameJson } from "./json";

test.each<[unknown, unknown, boolean]>([
  [{ a: [1, { b: "x" }] }, { a: [1, { b: "x" }] }, true],
  [{ a: 1, b: undefined }, { a: 1 }, true],
  [{ a: 1, b: 2 }, { b: 2, a: 1 }, true],
  [{ a: 1 }, { b: 1 }, false],
  [{ a: null }, {}, false],
  [[], {}, false],
  [["a", "b"], ["b", "a"], false],
  [undefined, null, false],
  [new Date(0), "1970-01-01T00:00:00.000Z", true],
])("%j and %j", (one, other, same) => {
  // Both directions are checked, since a field that only one side has must count whichever side
  // comes first.
  expect([sameJson(one, other), sameJson(other, one)]).toEqual([same, same]);
});
