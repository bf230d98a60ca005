/*
 * Checks how tool routes get their titles and Back targets, how an address becomes a route, and
 * which step the browser's history takes between two screens. The functions are called with plain
 * values, so the browser's own history is never touched. All tests read from one toolbox built
 * from the app's real tools.
 */
import { expect, test } from "vitest";
import { TOOLS } from "../tools/all";
import { GROUPS } from "../tools/groups";
import { redirectOldRoute, routeOfHash, type Step, stepTo } from "./navigation-history";
import { toolboxOf } from "./toolbox";

const tools = toolboxOf(TOOLS);

// `constructor` is a name that plain objects inherit, so its row would catch a lookup that reads
// routes straight from an object. `bible/16` has no title but still leads back to its list.
test.each([
  ["control", "RP Control Centre", "chat"],
  ["start", "Start a story", "chat"],
  ["group/story", "Story & Scene", "control"],
  ["group/none", "", "control"],
  ["on-scene", "On Scene", "group/story"],
  ["cast", "Cast & Characters", "group/characters"],
  ["bible", "World Bible", "group/vesk"],
  ["bible/3", "Characters", "bible"],
  ["bible/16", "", "bible"],
  ["bible/", "", "bible"],
  ["activity", "Continuity Activity", "control"],
  ["ref/anything", "RP Chat", "control"],
  ["constructor", "RP Chat", "control"],
])("%s is called “%s” and leads back to %s", (route, name, back) => {
  expect([tools.title(route), tools.parent(route)]).toEqual([name, back]);
});

test("each row of the Control Centre leads to a tool", () => {
  const rows = GROUPS.flatMap(({ links }) => links.map(({ route }) => route));
  // Comparing the unmatched routes with an empty list makes a failure name the missing ones.
  expect(rows.filter((route) => !tools.at(route))).toEqual([]);
});

test("an address without a route opens the chat, and one of a removed screen opens continuity", () => {
  expect(["", "#", "#/", "#/bible/3", "#/suggestions"].map((hash) => redirectOldRoute(routeOfHash(hash)))).toEqual([
    "chat",
    "chat",
    "chat",
    "bible/3",
    "group/vesk",
  ]);
});

// The columns are the screen shown, the screens behind it, the new route and the expected step.
// With `chat` at position 0 of three screens, closing goes back 3 - 0 = 3.
test.each<[string, string, string[], string, Step]>([
  ["a tool", "chat", [], "control", "push"],
  ["another tool", "scene", ["chat"], "cast", "push"],
  ["closing the tools", "scene", ["chat", "control", "group/story"], "chat", { back: 3 }],
  ["closing a tool that was opened by its address", "scene", [], "chat", "push"],
  ["an entry", "bible", ["chat"], "bible/3", "push"],
  ["the next entry", "bible/3", ["chat", "bible"], "bible/4", "replace"],
  ["back to the list", "bible/3", ["chat", "bible"], "bible", { back: 1 }],
  ["the list of an entry that was opened from elsewhere", "bible/3", ["chat", "memories"], "bible", "replace"],
  ["from an entry to another tool", "bible/3", ["bible"], "scene", "push"],
])("the way to %s", (_to, shown, before, route, step) => {
  expect(stepTo(route, shown, before, tools)).toEqual(step);
});
