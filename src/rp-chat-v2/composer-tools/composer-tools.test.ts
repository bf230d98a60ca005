/*
 * Checks the pure helpers behind the two composer screens: how commands are joined within their
 * limit, and how references are stored without repeats.
 */
import { expect, test } from "vitest";
import type { RpData } from "../model/story-data";
import { withInstruction } from "./presets";
import { keepReferences, REFERENCES } from "./references";

test("each instruction gets a line of its own, as long as the command isn't too long", () => {
  expect(withInstruction("  ", "Slower.")).toBe("Slower.");
  expect(withInstruction("Slower. ", "Darker.")).toBe("Slower.\nDarker.");
  expect(withInstruction("a".repeat(499), "")).toHaveLength(499);
  // The line break counts too: 495 + 1 + 4 is exactly 500, and one character more gives null.
  expect(withInstruction("a".repeat(495), "Dark")).toHaveLength(500);
  expect(withInstruction("a".repeat(496), "Dark")).toBeNull();
});

test("a reference is kept once for each search", () => {
  const data = {} as RpData;
  keepReferences(data, "tides", REFERENCES);
  // Same search and same reference as before, so this adds nothing; another query does.
  keepReferences(data, "tides", REFERENCES.slice(0, 1));
  keepReferences(data, "lamps", REFERENCES.slice(0, 1));
  expect(data.researchContext?.map(({ title }) => title)).toEqual([
    "tides — Background reference",
    "tides — Context and terminology",
    "tides — Visual reference guide",
    "lamps — Background reference",
  ]);
});
