/*
 * Checks what a save would send, without a server: row patches, documents and memories that follow
 * from the difference between two story states. `bundle` is read once into `read`, which serves as
 * the confirmed base, and each case spreads a change over it. `saved` adds a third side, the
 * document as the server has it by now, so that the merge in `documentToSave` shows in the result.
 * Some results go back through `readStory`, which holds writing and reading against each other.
 * The cases share `read`, so they have to build new lists and records and must not change it in
 * place.
 */
import { describe, expect, test } from "vitest";
import { jsonCopy } from "../../kit/json";
import { type Fields, isRecord, recordOf, recordsOf } from "../../kit/read";
import { DEFAULT_SCENE_FLOW } from "../modules/scene-flow/preferences";
import { storedMemory } from "./rows";
import { changedDocuments, changedMemories, type DocumentType, documentToSave, rowPatches } from "./save-plan";
import type { MemoryRecord, StoryState } from "./story-data";
import { readStory } from "./story-state";

/**
 * `seed`, `extra` and `note` belong to no field that is changed below. They have to come out of a
 * write as they went in, which shows that a document is merged and not rebuilt from the story
 * state.
 */
const bundle = {
  messages: [],
  memories: [],
  conversation: { title: "Skerry", persona_id: "p1", persona_name: "Ada", reply_length: "Long" },
  state: {
    scene: {
      title: "The lamp room",
      threads: [
        { id: "t1", title: "The key", locked: true },
        { id: "t2", title: "The letter" },
      ],
      present: ["Mira"],
      scene_flow: { pace: "slow" },
      generation_preferences: { seed: 7 },
    },
    world_bible: {
      overview: [{ title: "The light", description: "Never out." }],
      characters: [{ id: "c1", name: "Mira" }],
      extra: ["kept"],
    },
    knowledge: { theories: [{ id: "k1", title: "Who rang?" }], note: "kept" },
  },
};

const read = readStory(bundle);

/** The document that is stored after this change. `meanwhile` is what has changed on the server since it was read. */
function saved(type: DocumentType, change: Partial<StoryState>, meanwhile: Fields = {}) {
  const state: Fields = bundle.state;
  // Lays `meanwhile` over one document and one level deep, so a list in it, such as `threads`,
  // replaces the stored list as a whole.
  const now = { ...bundle, state: { ...state, [type]: { ...recordOf(state[type]), ...meanwhile } } };
  return documentToSave(type, read, jsonCopy({ ...read, ...change }), now);
}

/**
 * A change is spread over `read` one level deep. Without the other settings in it, they would be
 * missing from `mine` and count as changed too.
 */
const settings = (change: Partial<StoryState["settings"]>) => ({ settings: { ...read.settings, ...change } });

// A change in `settings` counts for the row and the scene alike, since both keep fields from
// there: the point of view gives an empty row patch `{}` beside the scene, and the reply length
// gives its patch and the scene. The persona's id and name go to the row, what is written about it
// to the scene.
test.each<[string, Partial<StoryState>, Fields[], DocumentType[]]>([
  ["nothing", {}, [], []],
  ["the point of view", settings({ pov: "Mixed POV" }), [{}], ["scene"]],
  ["the reply length", settings({ length: "Short" }), [{ reply_length: "Short" }], ["scene"]],
  ["the title", { title: "Vor" }, [{ title: "Vor" }], []],
  ["the persona", { persona: { id: "p2", name: "Ben" } }, [{ persona_id: "p2", persona_name: "Ben" }], []],
  ["only their part in the story", { personaDetails: { p1: { role: "Keeper" } } }, [], ["scene"]],
  ["a rumour", { knowledge: [] }, [], ["knowledge"]],
])("a change of %s is written where it belongs", (_case, change, patches, documents) => {
  const mine = { ...read, ...change };
  expect(rowPatches(read, mine)).toEqual(patches);
  expect(changedDocuments(read, mine)).toEqual(documents);
});

/** Every text and number of a record, and of the records in it, changed. */
const changedThroughout = (value: unknown): unknown => {
  // An empty text becomes ` changed`, so a field that is empty in a new story is changed as well.
  // Booleans fall through to the end and stay as they are.
  if (typeof value === "string") return `${value} changed`;
  if (typeof value === "number") return value + 1;
  return isRecord(value)
    ? Object.fromEntries(Object.entries(value).map(([name, each]) => [name, changedThroughout(each)]))
    : value;
};

test("every field that members can change is read back as they have left it", () => {
  // Starts from an empty story, so it covers the text and number fields that `readStory` fills in
  // by itself. One that is added there later is tested without a change here.
  const mine = changedThroughout(readStory({})) as StoryState;
  const documents = changedDocuments(read, mine).map((type) => [type, documentToSave(type, read, mine, bundle)]);
  const stored = readStory({
    conversation: Object.assign({}, bundle.conversation, ...rowPatches(read, mine)),
    state: Object.fromEntries(documents),
  });
  // The lines in `threads` and the rows in `sceneThreads` describe one list, and changing the text
  // alone breaks the pair. The cases on threads below test how they are matched.
  const { threads: _lines, sceneThreads: _rows, ...fields } = mine;
  expect(stored).toMatchObject(fields);
});

describe("a document", () => {
  test("takes only what the member has changed, and keeps the rest as it is stored now", () => {
    const change = { sceneNotes: "Rain.", ...settings({ topP: "0.9" }) };
    // `title` and `present` had other values in the base. The member hasn't touched them, so the
    // stored ones win.
    const meanwhile = { title: "The stairs", present: ["Ada"], story_time: "Night" };
    expect(saved("scene", change, meanwhile)).toEqual({
      ...recordOf(recordOf(bundle.state).scene),
      ...meanwhile,
      notes: "Rain.",
      generation_preferences: { seed: 7, topP: "0.9" },
    });
  });

  test("keeps rows that the story has added, changed or moved beside the member's own", () => {
    const stairs = { id: "new", title: "The stairs", text: "199.", source: "manual" as const };
    const world = saved(
      "world_bible",
      {
        bible: { ...read.bible, 0: [...(read.bible[0] ?? []), stairs] },
        cast: read.cast.map((member) => ({ ...member, notes: "Limps." })),
      },
      {
        overview: [{ title: "The bell" }, { title: "The light", description: "Never out." }],
        characters: [{ id: "c1", name: "Mira Vane" }, { id: "c2" }],
      },
    );
    // The rows of `overview` have no ids, and the new first row has pushed "The light" from place
    // 0 to 1. A match by place would mistake "The bell" for it.
    expect(recordsOf(world.overview).map(({ title, description }) => [title, description])).toEqual([
      ["The bell", ""],
      ["The light", "Never out."],
      ["The stairs", "199."],
    ]);
    // The member changed only the notes, so the name comes from the server. `c2` was not in the
    // base, so its absence from `mine` is no deletion.
    expect(world.characters).toMatchObject([{ id: "c1", name: "Mira Vane", notes: "Limps." }, { id: "c2" }]);
    expect(world.extra).toEqual(["kept"]);
  });

  test("keeps locks and texts from another device that the editor has never seen", () => {
    // The base has neither details nor a lock on the notes, so `""` and `false` count as no change
    // and the stored values stay. The lock on `role` is new and is added behind the stored one.
    const written = { role: "Keeper", profile: { details: "" }, lockFields: { notes: false }, lockedFields: ["role"] };
    const elsewhere = { profile: { details: "Never sleeps." }, lockFields: { notes: true }, lockedFields: ["notes"] };
    const world = saved(
      "world_bible",
      { cast: read.cast.map((member) => ({ ...member, ...written })) },
      { characters: [{ id: "c1", name: "Mira", ...elsewhere }] },
    );
    expect(world.characters).toMatchObject([{ ...elsewhere, role: "Keeper", lockedFields: ["notes", "role"] }]);
  });

  test("doesn't store the service's description of a character as notes, but keeps notes that are equal to it", () => {
    const characters = [
      { id: "c1", description: "Tall." },
      { id: "c2", description: "Old.", notes: "Old." },
    ];
    const story = { ...bundle, state: { world_bible: { characters } } };
    const before = readStory(story);
    const mine = { ...before, cast: before.cast.map((member) => ({ ...member, role: "Keeper" })) };
    const stored = recordsOf(documentToSave("world_bible", before, mine, story).characters);
    // Both characters are written because of the new role. Equal texts alone can't decide what
    // happens to the notes: `c1` has none stored and must get none, while `c2` has its own and
    // keeps them.
    expect(stored.map(({ role, notes }) => [role, notes])).toEqual([
      ["Keeper", undefined],
      ["Keeper", "Old."],
    ]);
  });

  test("keeps a member's events and rumours marked as theirs, and prefers what the cast's own screen has changed", () => {
    const row = { id: "e1", title: "The wreck", text: "It sank.", source: "manual" as const };
    const world = saved("world_bible", { timeline: [row], bible: { ...read.bible, 3: [row] }, cast: [] });
    expect(readStory({ state: { world_bible: world } }).timeline).toMatchObject([row]);
    // The empty `cast` deletes `c1`, so the list is written empty and not left as it was stored.
    expect(world.characters).toEqual([]);
    const rumour = { ...row, kind: "known_information" };
    const knowledge = saved("knowledge", { knowledge: [...read.knowledge, rumour] });
    // The rumour was appended behind `k1` but is read back before it, as one of the `facts`. The
    // order of the flat list doesn't hold across categories.
    expect(readStory({ state: { knowledge } }).knowledge).toMatchObject([{ ...row, _category: "facts" }, { id: "k1" }]);
    expect(knowledge.note).toBe("kept");
  });

  test("keeps the last saved Scene Flow when another setting is changed", () => {
    const flow = { pace: "fast" };
    // A changed flow is stored complete, with the defaults filled in. When only `pov` changes, the
    // stored `{ pace: "fast" }` stays without them.
    expect(saved("scene", settings({ sceneFlow: flow })).scene_flow).toEqual({ ...DEFAULT_SCENE_FLOW, ...flow });
    expect(saved("scene", settings({ pov: "Mixed POV" }), { scene_flow: flow }).scene_flow).toEqual(flow);
  });

  test("drops the old date that was stored in front of the time when the date is changed", () => {
    // The time still begins with the old era. Once the era is `Summer 1023`, that beginning would
    // contradict the date, so `Dusk` alone is left.
    const stored = { date: { era: "Spring 1023" }, story_time: "Spring 1023 · Dusk" };
    const scene = saved("scene", { date: { ...read.date, era: "Summer 1023" } }, stored);
    expect(scene).toMatchObject({ date: { era: "Summer 1023" }, story_time: "Dusk" });
  });

  // Lines have no ids and must be matched to rows. "The old key" takes over `t1`, because "The
  // key" is gone and the line stands in its place. "The bell" above a "The key" that is still
  // listed gets no id.
  test.each([
    ["a reworded line keeps its record", "The old key\nThe letter", ["The old key t1", "The letter t2"]],
    [
      "a new first line takes none from a listed one",
      "The bell\nThe key\nThe letter",
      ["The bell ", "The key t1", "The letter t2"],
    ],
    ["empty lines are none", "The key\n\nThe letter\nThe bell", ["The key t1", "The letter t2", "The bell "]],
    ["a removed line goes", "The letter", ["The letter t2"]],
  ])("threads: %s", (_case, threads, stored) => {
    const named = (scene: Fields) => recordsOf(scene.threads).map(({ title, id = "" }) => `${title} ${id}`);
    expect(named(saved("scene", { threads }))).toEqual(stored);
    // `t3` was added on the server and is in no line of the member's text. It has to survive in
    // each case; sorting both sides leaves its place open.
    const more = [...read.sceneThreads, { id: "t3", title: "The storm" }];
    expect(named(saved("scene", { threads }, { threads: more })).toSorted()).toEqual(
      [...stored, "The storm t3"].toSorted(),
    );
  });
});

describe("memories", () => {
  const memory = (id: string, more: Partial<MemoryRecord> = {}): MemoryRecord => ({
    ...{ id, title: id, text: "", source: "manual", archived: false, isPrivate: false },
    ...{ whoRemembers: [], participants: [], lockedFields: [] },
    ...more,
  });

  test("are written when they are new or changed, in the member's order", () => {
    const { gone, written } = changedMemories(
      [memory("a"), memory("b"), memory("c")],
      [memory("new"), memory("b"), memory("c", { text: "!" })],
    );
    // `a` is missing from the second list, `new` from the first, and `c` has another text. `b` is
    // equal on both sides and is in neither result.
    expect([gone, written].map((rows) => rows.map(({ id }) => id))).toEqual([["a"], ["new", "c"]]);
  });

  // `archived` decides first. A `current_relevance` of `archived` on a memory that isn't archived
  // is out of date and becomes `active`; `background` is kept.
  test.each([
    [{ archived: true }, "archived"],
    [{ current_relevance: "archived" }, "active"],
    [{ current_relevance: "background" }, "background"],
    [{}, "active"],
  ])("%o is stored as %s", (fields, relevance) =>
    expect(storedMemory(memory("a", fields)).current_relevance).toBe(relevance),
  );
});
