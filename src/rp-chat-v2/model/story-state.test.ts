/*
 * Checks how the loosely shaped records of a stored RP become story state: usual values, ids for
 * rows, presence of characters, and the state of memories. Each test hands `readStory` just the
 * parts it needs, and the rest default to empty. The persona test passes the result on to
 * `currentPersona`, which combines the conversation with the scene.
 */
import { describe, expect, test } from "vitest";
import type { Fields } from "../../kit/read";
import { currentPersona } from "./persona";
import { readStory } from "./story-state";

const scene = (fields: Fields) => readStory({ state: { scene: fields } });
/**
 * Takes scene fields too, because the presence of a character in the world document depends on
 * lists in the scene.
 */
const world = (fields: Fields, inScene: Fields = {}) => readStory({ state: { world_bible: fields, scene: inScene } });

test("an RP without any stored state has the usual values", () => {
  const story = readStory({ conversation: { title: "Untold" } });
  expect(story).toMatchObject({
    title: "Untold",
    background: "Full",
    sceneStatus: "active",
    currentSceneId: "current-scene",
    date: { phase: "" },
    persona: { name: "You" },
    settings: { pov: "My POV", grammar: "Third person", length: "Dynamic", creativity: "Balanced", temperature: "" },
  });
  expect(Object.keys(story.bible)).toHaveLength(16);
  // Flattening the lists shows that all 16 exist and hold no rows.
  expect(Object.values(story.bible).flat()).toEqual([]);
});

test("an older name of a reply length reads as the one it has now", () =>
  expect(readStory({ conversation: { reply_length: "Balanced" } }).settings.length).toBe("Medium"));

test("threads are listed by their titles, older ones by their text", () =>
  expect(scene({ threads: ["The key", { id: "2", title: "The letter" }] }).threads).toBe("The key\nThe letter"));

test("rows without an id get one from their position, and no two rows have the same", () => {
  // Two clashes in one list: the third row's position would give it "entry-2", which the second
  // row already has, and the last row's id equals the first row's `stable_key`.
  const rows = [{ stable_key: "k" }, { id: "entry-2" }, { title: "Third" }, { id: "k" }];
  const ids = (world({ overview: rows }).bible[0] ?? []).map(({ id }) => id);
  expect(ids.slice(0, 2)).toEqual(["k", "entry-2"]);
  expect(new Set(ids).size).toBe(4);
  expect(world({ overview: [{}, {}, {}] }).bible[0]?.[2]?.id).toBe("entry-2");
  expect(world({ characters: [{}, {}, {}] }).cast[2]?.id).toBe("cast-2");
  // Positions run on across the categories: the theory is first in its own list, but gets
  // "entry-1" because one fact comes before it.
  const { knowledge } = readStory({ state: { knowledge: { facts: [{ title: "a" }], theories: [{ title: "b" }] } } });
  expect(knowledge.map(({ id, _category }) => [id, _category])).toEqual([
    ["entry-0", "facts"],
    ["entry-1", "theories"],
  ]);
});

describe("where a character is", () => {
  const mira = { id: "1", stable_key: "library:1", name: "Mira" };
  // A character can be listed by name, id or key, as a text or in a record. In the first case Mira
  // is in both lists, and "present" is chosen. In the fourth, the record's id "2" rules her out
  // although the name matches.
  test.each([
    ["present wins", { present: ["Mira"], offscreen: ["1"] }, "present"],
    ["by the key", { present: ["library:1"] }, "present"],
    ["by a record", { offscreen: [{ id: "1", name: "Someone" }] }, "offscreen"],
    ["a record's id counts before its name", { present: [{ id: "2", name: "Mira" }] }, "unknown"],
    ["nowhere", {}, "unknown"],
  ])("%s", (_case, where, presence) => {
    expect(world({ characters: [mira] }, where).cast[0]?.presence).toBe(presence);
  });
});

test("a memory that is no longer active is archived, whatever its relevance says", () => {
  // `active: false` outweighs the relevance "active", and a text such as "yes" doesn't count as a
  // flag, so `isPrivate` reads as false.
  const [memory] = readStory({
    memories: [
      {
        id: "1",
        what_happened: "They met.",
        active: false,
        current_relevance: "active",
        who_remembers: ["Mira"],
        original_context: { lockedFields: ["title"], isPrivate: "yes" },
      },
    ],
  }).memories;
  expect(memory).toMatchObject({
    text: "They met.",
    archived: true,
    whoRemembers: ["Mira"],
    lockedFields: ["title"],
    isPrivate: false,
  });
});

test("what a member has written about a persona only counts while they play it", () => {
  const persona_details = { id: "p1", role: "Keeper", notes: "Afraid of the sea" };
  const playedAs = (persona_id: string) =>
    currentPersona(
      readStory({ conversation: { persona_id, persona_name: "Ada" }, state: { scene: { persona_details } } }),
    );
  expect(playedAs("p1")).toEqual({ id: "p1", name: "Ada", role: "Keeper", notes: "Afraid of the sea" });
  // The details carry the id "p1", so for "p2" neither role nor notes may appear, only what the
  // conversation says.
  expect(playedAs("p2")).toEqual({ id: "p2", name: "Ada" });
});
