/*
 * Checks the titles and Back targets for tools, groups, World Bible entries and unknown routes,
 * and the way from an address to a route.
 */
import { expect, test } from "vitest";
import { keptRoute, parent, routeOfHash, title } from "./routes";

// `bible/` leaves an empty rest. It fails the check for digits, which matters because `Number("")`
// is 0 and would otherwise name the first category.
test.each([
  ["control", "RP Control Centre", "chat"],
  ["start", "Start a story", "chat"],
  ["group/story", "Story & Scene", "control"],
  ["group/none", "", "control"],
  ["on-scene", "On Scene", "group/story"],
  ["cast", "Live Cast & Characters", "group/characters"],
  ["bible", "World Bible", "group/vesk"],
  ["bible/3", "Characters", "bible"],
  ["bible/16", "", "bible"],
  ["bible/", "", "bible"],
  ["activity", "Continuity Activity", "control"],
  ["ref/anything", "RP Chat", "control"],
  ["constructor", "RP Chat", "control"],
])("%s is called “%s” and leads back to %s", (route, name, back) => {
  expect([title(route), parent(route)]).toEqual([name, back]);
});

test("an address names a route, the chat without one, and continuity for a screen that is gone", () => {
  expect(["", "#", "#/", "#/bible/3", "#/suggestions"].map((hash) => keptRoute(routeOfHash(hash)))).toEqual([
    "chat",
    "chat",
    "chat",
    "bible/3",
    "group/vesk",
  ]);
});
