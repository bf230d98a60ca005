/*
 * Checks filtering, counting, normalising and exporting of the activity log against one small set
 * of deliberately untidy rows. The clock is fixed through the query's now, so the date filters
 * give the same result on any day.
 */
import { expect, it, test } from "vitest";
import { activityCounts, exportActivityCsv, exportActivityJson, filterActivity, normalizeActivity } from "./records";

/**
 * Local noon on 8 May, as months count from 0. Local midnight is thus safely earlier in the day
 * for the "today" filter.
 */
const NOW = new Date(2026, 4, 8, 12).getTime();
/**
 * Counts back from NOW, so a negative number gives a time in the future.
 */
const at = (ms: number) => new Date(NOW - ms).toISOString();
const DAY = 86_400_000;

/**
 * Rows 1 and 2 lie on either side of the seven-day limit, one millisecond apart. The second row
 * with id 3 must be dropped as a duplicate.
 */
const EVENTS = [
  {
    id: 1,
    type: "memory",
    status: "done",
    at: at(7 * DAY),
    title: "Café",
    sources: [{ id: "s", label: "Letter" }, {}],
  },
  { id: 2, type: "odd", at: at(7 * DAY + 1), title: 'A "quote"', attempt: "-3" },
  { id: 3, type: "memory", at: at(-DAY), title: "Secret", private: true, characterIds: ["m", "m"] },
  { id: 3, title: "Twin" },
  { id: 4, at: "yesterday", title: "Undated" },
];

test.each([
  ["newest first, the undated last", {}, ["3", "1", "2", "4"]],
  ["oldest first", { sort: "oldest" }, ["4", "2", "1", "3"]],
  ["seven days to the millisecond, and the future", { date: "7d" }, ["3", "1"]],
  ["today", { date: "today" }, ["3"]],
  ["a source's label, without accents", { search: "letter" }, ["1"]],
  ["accents", { search: " CAFE " }, ["1"]],
  ["hidden words aren't found", { search: "secret" }, []],
  ["until they are revealed", { search: "secret", revealed: new Set(["3"]) }, ["3"]],
  ["by character", { character: "m" }, ["3"]],
  ["what has no known type", { tab: "system" }, ["2", "4"]],
])("%s", (_name, query, ids) =>
  expect(filterActivity(EVENTS, { now: NOW, ...query }).map(({ id }) => id)).toEqual(ids),
);

it("exports everything but what is private", () => {
  // Counts include the private entry, unlike the exports below.
  expect(activityCounts(EVENTS)).toMatchObject({ total: 4, memory: 2, system: 2, chat: 0 });
  expect(normalizeActivity(EVENTS)[0]).toMatchObject({ status: "completed", sources: [{ id: "s", kind: "message" }] });
  const lines = exportActivityCsv(EVENTS).split("\r\n");
  // One header and three public entries; the export keeps the input order, so index 2 is entry 2.
  expect(lines).toHaveLength(4);
  expect(lines[2]).toContain('"A ""quote"""');
  const { schema, events } = JSON.parse(exportActivityJson(EVENTS));
  expect([schema, events.length]).toEqual(["rerozora-vesk-activity-export-v1", 3]);
});
