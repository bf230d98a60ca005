/*
 * Checks the addresses that `routeOf` gives for records of different kinds, without opening a
 * screen.
 */
import { expect, test } from "vitest";
import type { RpData } from "../model/story-data";
import { routeOf } from "./open-record";

const data = {
  persona: { id: "p1", name: "Robin" },
  cast: [{ id: "c1", name: "Mara", identityId: "mara" }],
  relationships: [{ id: "r1", a: "p1", b: "c1" }],
} as unknown as RpData;

// Mara's row is "c1", but addresses use her `identityId`. Decoded, the pair's address is
// `relationships/4:mara|2:p1`. The Persona isn't in the cast and gets the plain list.
test.each([
  ["character", "c1", "cast/mara"],
  ["character", "p1", "cast"],
  ["characters", "", "cast"],
  ["relationships", "r1", "relationships/4%3Amara%7C2%3Ap1"],
  ["story_timeline", "t1", "timeline"],
  ["scene", "current-scene", "scene"],
])("a record of the kind %s with the id %j is at %s", (kind, id, route) => {
  expect(routeOf(data, kind, id)).toBe(route);
});
