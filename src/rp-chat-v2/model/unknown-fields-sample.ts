/**
 * Builds the stored form of one story as plain data: `STATE` with its documents, and apart from it
 * `MEMORY`, a single memory row. `row` gives most list entries a common set of fields and spreads
 * `more` last, so a caller's field would win over a default: `row("b3", { text: "Otherwise." })`
 * keeps the description "Told." and gains a differing `text`. The order of the lists matters,
 * since the test edits the first entry of several and expects the change in the same place. A
 * field added to a document that the test edits has to survive reading and saving there, or the
 * test fails.
 */
const row = (id: string, more: object = {}) => ({
  ...{ id, title: `Of ${id}`, description: "Told.", summary: "In short.", authorship: "automatic" },
  ...{ lockedFields: ["title"], fields: { smell: "salt" }, relatedIds: ["b"], key: id, weather: "fog", ...more },
});

/**
 * A stored story that has something of every kind, for tests. Some rows lack an id, or have one text in `text` and
 * another one in `description`.
 */
export const STATE = {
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
        lockFields: { notes: true, species: true },
        image_url: "https://a.example/m",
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
          locks: { trust: true, luck: true },
          source: "manual",
          revision: 5,
        },
      },
    ],
    seen: 2,
  },
  knowledge: {
    facts: [
      row("f1", { text: "Otherwise.", kind: "known_information", holders: ["c1"] }),
      row("f3", { kind: "theory" }),
    ],
    beliefs: [{ title: "No id", description: "They say." }],
    theories: [row("f2", { kind: "theory", classification: "Theory" })],
    note: "kept",
  },
  imports: { items: [{ id: "i1", text: "Before." }] },
  activity: { items: [{ id: "a1", kind: "memory" }] },
};

/**
 * Keeps its columns beside `STATE`, because the test hands memories to `readStory` as a list of
 * their own. The test spreads everything but `id` into what it expects from `storedMemory`, so a
 * column added here must come back from there with the same value. That also holds for what is
 * nested in `original_context`: `lockedFields`, `isPrivate` and `turn` have to return together,
 * though the test changes only the text, which is stored as `what_happened`.
 */
export const MEMORY = {
  ...{ id: "m1", title: "The flood", what_happened: "It rose.", memory_type: "Loss", importance: "High" },
  ...{ who_remembers: ["Mira"], who_involved: ["c1"], story_when: "Long ago", story_where: "Pier" },
  ...{ emotional_weight: "Heavy", current_relevance: "background" },
  original_context: { lockedFields: ["title"], isPrivate: true, turn: "t9" },
};
