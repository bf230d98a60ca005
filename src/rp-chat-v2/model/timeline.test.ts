/*
 * Checks that a corrected story time adds one event whose text names the phase alone on an
 * unchanged day, and both dates otherwise. MORNING is the time before; each case overrides one
 * field of it.
 */
import { expect, it } from "vitest";
import type { RpData, StoryDate } from "./story-data";
import { noteTimeCorrection } from "./timeline";

const MORNING: StoryDate = { mode: "Set a date", era: "2024-05-01", phase: "Morning" };

it.each([
  [{ phase: "Night" }, "Morning → Night"],
  [{ era: "2024-05-02" }, "May 1, 2024 · Morning → May 2, 2024 · Morning"],
  [{ phase: "" }, "Morning → Unspecified"],
])("a story time corrected to %j is noted in the timeline", (change, text) => {
  const data = { date: { ...MORNING, ...change }, timeline: [] as RpData["timeline"] } as RpData;
  noteTimeCorrection(data, MORNING);
  expect(data.timeline).toMatchObject([{ title: "Manual time correction", text }]);
});
