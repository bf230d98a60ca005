/*
 * Checks that `speakerOf` finds the right persona by an old, present or empty name after
 * `playPersona` has renamed or replaced the one being played.
 */
import { expect, test } from "vitest";
import { playPersona, speakerOf } from "./names";
import type { RpData } from "./story-data";
import { readStory } from "./story-state";

test("a message keeps its speaker, under the name that they have now", () => {
  const story = readStory({ conversation: { persona_id: "r", persona_name: "Robin" } });
  const data: RpData = { ...story, commands: [], draft: "", formDrafts: {}, suggestions: [] };
  const said = (...names: string[]) => names.map((name) => speakerOf(data, name)).map(({ id, name }) => [id, name]);

  playPersona(data, { id: "r", name: "Robyn" });
  // An empty name stands for the persona being played.
  expect(said("Robin", "Robyn", "")).toEqual(Array(3).fill(["r", "Robyn"]));
  playPersona(data, { id: "y", name: "Ysolde" });
  // "Robin" is nobody's present name now, so it is found among the earlier names of "r".
  // "Somebody" was never noted and gets no id.
  expect(said("Robin", "Robyn", "Ysolde", "", "Somebody")).toEqual([
    ["r", "Robyn"],
    ["r", "Robyn"],
    ["y", "Ysolde"],
    ["y", "Ysolde"],
    [undefined, "Somebody"],
  ]);
  // A third persona takes the name that the first one had before.
  playPersona(data, { id: "n", name: "Robin" });
  // A present name wins over an earlier one: "Robin" is now "n", though "r" had it first.
  expect(said("Robin", "Robyn")).toEqual([
    ["n", "Robin"],
    ["r", "Robyn"],
  ]);
});
