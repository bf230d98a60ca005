/*
 * Checks that small edits by hand leave the rest of a stored story as it was. `readStory` turns
 * the service's documents into the model's shape, a copy gets one edit in each document, and
 * `changedDocuments` with `documentToSave` turn the difference back into documents. These are
 * compared with the fixture after the same edits were made to it directly. Memories are not part
 * of the state documents, so one is checked on its own at the end, through `storedMemory`.
 */
import { expect, test } from "vitest";
import { jsonCopy } from "../../kit/json";
import { storedMemory } from "./rows";
import { changedDocuments, documentToSave } from "./save-plan";
import { readStory } from "./story-state";

/**
 * `more` is spread last, so it can add to the defaults or replace them: `row("b3", { text:
 * "Otherwise." })` keeps the description "Told." and gains a `text` that says something else.
 */
const row = (id: string, more: object = {}) => ({
  ...{ id, title: `Of ${id}`, description: "Told.", summary: "In short.", authorship: "automatic" },
  ...{ lockedFields: ["title"], fields: { smell: "salt" }, relatedIds: ["b"], key: id, weather: "fog", ...more },
});

/** A story with something of every kind, as the service has it. Some rows came without an id, or say two things of one. */
const STATE = {
  scene: {
    ...{ title: "The lamp room", notes: "Rain.", environment: "Cold.", locks: { notes: true }, revision: 4, id: "s2" },
    ...{ location_id: "l1", status: "active", description: "A town waits.", location: "Tower", mood: "grey" },
    ...{ image_url: "https://a.example/a", background_image_url: "https://a.example/b", background_mode: "Soft" },
    ...{ story_time: "Dusk", portraits: { c1: "https://a.example/c" }, continuity_status: "ready" },
    checkpoints: [
      { id: "k1", title: "Before the storm", note: "Calm.", branchId: "main", rpRevision: "r", turnId: null },
    ],
    threads: [{ id: "t1", title: "The key", locked: true, note: "Brass." }, "The letter"],
    date: { mode: "Custom calendar", era: "Third of Mist", manualPhase: true, moon: "new" },
    narration_preferences: { pov: "Other Side", grammar: "First person", tense: "past" },
    generation_preferences: { creativity: "Wild", variety: "Varied", temperature: "0.4", topP: "0.9", seed: 7 },
    scene_flow: { pace: "slow" },
    ...{ scene_flow_revision: 2, present: ["Mira", { id: "c2" }], offscreen: ["Odo"] },
    history: [{ title: "The ferry", note: "It sank." }],
  },
  world_bible: {
    overview: [row("b1"), { title: "No id", description: "Still told." }, row("b3", { text: "Otherwise." })],
    characters: [
      row("c1", {
        name: "Mira",
        role: "Keeper",
        notes: "Hums.",
        profile: { fears: "Water" },
        lockFields: { notes: true },
      }),
      { stable_key: "library:9", content_id: "9", name: "Odo", description: "Old.", character_profile: { age: "70" } },
    ],
    core_canon: [row("b2", { archived: true })],
    story_timeline: [row("e1", { date: "Long ago", phase: "Dawn", type: "Loss", important: true, sceneId: "s1" })],
    homeland: [{ river: "Ister" }],
  },
  relationship: {
    items: [
      {
        ...{
          id: "r1",
          a: "c1",
          b: "c2",
          phase: "Strained",
          status: "Kin",
          trust: "Low",
          affection: "Some",
          habits: "Tea.",
        },
        ...{
          summary: "Siblings.",
          hurt: "The house.",
          history: "One roof.",
          behaviour: "Curt.",
          tags: ["kin"],
          luck: 3,
        },
        ...{
          confirmedFeelings: "Care.",
          possibleFeelings: "Envy.",
          locks: { trust: true },
          source: "manual",
          revision: 5,
        },
      },
    ],
    seen: 2,
  },
  knowledge: {
    facts: [row("f1", { text: "Otherwise.", kind: "known_information", holders: ["c1"] })],
    beliefs: [{ title: "No id", description: "They say." }],
    theories: [row("f2", { kind: "theory", classification: "Theory" })],
    note: "kept",
  },
  imports: { items: [{ id: "i1", text: "Before." }] },
  activity: { items: [{ id: "a1", kind: "memory" }] },
};

/**
 * Uses the service's column names: what the model calls `text` is `what_happened` here. The nested
 * `original_context` has to come back whole too.
 */
const MEMORY = {
  ...{ id: "m1", title: "The flood", what_happened: "It rose.", memory_type: "Loss", importance: "High" },
  ...{ who_remembers: ["Mira"], who_involved: ["c1"], story_when: "Long ago", story_where: "Pier" },
  ...{ emotional_weight: "Heavy", current_relevance: "background" },
  original_context: { lockedFields: ["title"], isPrivate: true, turn: "t9" },
};

test("a story comes whole through an edit of one word in each of its documents", () => {
  // The same object serves for reading and for saving, so no change from another device plays a
  // part in this test.
  const stored = { messages: [], conversation: { title: "Skerry" }, memories: [MEMORY], state: STATE };
  const before = readStory(stored);
  // The edits need a copy of their own. If `mine` shared its rows with `before`, both would change
  // together and there would be no difference to save.
  const mine = jsonCopy(before);
  mine.sceneNotes = "Sleet.";
  // Category 0 is `overview`, the list that gets the same edit in `expected`. If the row were
  // missing, the edit would land on the empty object and be lost, and the comparison below would
  // fail.
  Object.assign(mine.bible[0]?.[0] ?? {}, { title: "Reworded" });
  Object.assign(mine.cast[0] ?? {}, { role: "Pilot" });
  Object.assign(mine.timeline[0] ?? {}, { phase: "Noon" });
  Object.assign(mine.relationships[0] ?? {}, { trust: "Growing" });
  Object.assign(mine.knowledge[0] ?? {}, { title: "Reworded" });
  // Builds only the documents that are reported as changed. One that was overlooked would be
  // absent from `saved` and fail the comparison, because `written` has all four edited documents.
  const saved = Object.fromEntries(
    changedDocuments(before, mine).map((type) => [type, documentToSave(type, before, mine, stored)]),
  );

  // Starts from the service's shape rather than from `before`, so a field that gets lost in
  // reading shows up as missing. The names differ between the two: `cast` is
  // `world_bible.characters`, and `timeline` is `world_bible.story_timeline`.
  const expected = structuredClone(STATE) as typeof STATE & Record<string, unknown>;
  expected.scene.notes = "Sleet.";
  Object.assign(expected.world_bible.overview[0] ?? {}, { title: "Reworded" });
  Object.assign(expected.world_bible.characters[0] ?? {}, { role: "Pilot" });
  Object.assign(expected.world_bible.story_timeline[0] ?? {}, { phase: "Noon" });
  Object.assign(expected.relationship.items[0] ?? {}, { trust: "Growing" });
  Object.assign(expected.knowledge.facts[0] ?? {}, { title: "Reworded" });
  // These two were not edited and are not expected in a save. `toMatchObject` would demand them if
  // they stayed in.
  const { imports: _, activity: __, ...written } = expected;
  // Tolerates additional keys in what is saved, but every key of the fixture must be there with
  // its value, and lists must have the same length.
  expect(saved).toMatchObject(written);

  const [memory] = before.memories;
  if (!memory) throw new Error("The story has one.");
  // The result of `storedMemory` is expected to have no `id`. `toEqual` would report it, as it
  // also rejects additional keys that have a value.
  const { id: ___, ...columns } = MEMORY;
  expect(storedMemory({ ...memory, text: "It rose at night." })).toEqual({
    ...columns,
    what_happened: "It rose at night.",
  });
});
