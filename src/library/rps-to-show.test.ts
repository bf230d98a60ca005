/*
 * Checks with one small list which stories a view shows and which one is offered to continue, and
 * separately where a new RP's id is read from.
 */
import { expect, it } from "vitest";
import { readSavedRps, startedRpId } from "../service/stories";
import { rpsToShow, rpToContinue } from "./rps-to-show";

/**
 * The bare string is no record and must be left out. "no" isn't `true`, so 5 counts as active.
 */
const rps = readSavedRps({
  items: [
    { id: 1, title: "storm", status: "active", updated_at: "2026-01-03" },
    { id: 2, title: "Bridge", status: " ON_HOLD ", persona_name: "Old Wren", updated_at: "2026-01-05" },
    { id: 3, title: "Attic", status: "archived", archived: true, paused: true, updated_at: "2026-01-09" },
    { id: 4, title: "Cellar", paused: true, updated_at: "2026-01-05" },
    { id: 5, title: "apple", scenario_name: "Orchard", archived: "no" },
    "broken",
  ],
});

// The last column joins the expected ids in order. Sorting ignores case, so "apple" (5) comes
// before "Attic" (3).
it.each([
  ["all", "", false, "12345"],
  ["active", "", false, "15"],
  ["paused", "", false, "24"],
  ["archived", "", false, "3"],
  ["constructor", "", false, ""],
  ["all", "", true, "53241"],
  ["all", " wren", false, "2"],
  ["all", " old", false, "2"],
  ["all", "ORCHARD", false, "5"],
  ["all", "wrén", false, "2"],
])("%s, %j, by title %s: %s", (status, search, byTitle, shown) => {
  expect(
    rpsToShow(rps, { status, search, byTitle })
      .map(({ id }) => id)
      .join(""),
  ).toBe(shown);
});

// 2 and 4 share the latest time among the stories not archived, and the first listed wins.
it("offers the story that was played last, unless it is archived", () => {
  expect(rpToContinue(rps)?.id).toBe("2");
  expect(rpToContinue(rps.filter(({ archived }) => archived))).toBeNull();
});

// An empty `rp_id` is passed over, and the conversation's id goes before the plain `id`.
it.each([
  [{ rp_id: "a", id: "z" }, "a"],
  [{ rp_id: "", conversation: { id: "b" }, id: "z" }, "b"],
  [{ id: "c" }, "c"],
  [{ ok: true }, ""],
  [null, ""],
])("the answer %j confirms the RP %j", (answer, id) => expect(startedRpId(answer)).toBe(id));
