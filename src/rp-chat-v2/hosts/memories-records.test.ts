/*
 * Follows a memory from the service's row to the module's record and back. `story` builds a fresh
 * story from a stored row, `only` takes its first memory as the module shows it, and `kept` turns
 * a row of the story into the service's form again. A test typically changes the record from
 * `only`, saves it and looks at `kept`. saveMemory and deleteMemory change the story they are
 * given, so the steps within a test build on each other.
 */
import { expect, it, test } from "vitest";
import type { Fields } from "../../kit/read";
import { removeFromCast } from "../model/names";
import { storedMemory } from "../model/rows";
import { documentToSave } from "../model/save-plan";
import type { RpData } from "../model/story-data";
import { readStory } from "../model/story-state";
import type { StoryMemory } from "../modules/memories/records";
import { deleteMemory, linkablesIn, memoriesIn, rememberedPeople, saveMemory } from "./memories-records";

/**
 * Has the form of a UUID, so `isName` refuses it as a name: once she has left the cast, she is
 * listed only if a name is found for this id.
 */
const MARA = "a1b2c3d4-0000-4000-8000-000000000001";
const stored: Fields = {
  id: "m1",
  title: "The letter",
  what_happened: "He read it twice.",
  memory_type: "Secret Learned",
  importance: "Important",
  who_remembers: ["mara", "Old Tobias"],
  who_involved: [MARA],
  story_when: "The third winter",
  authorship: "automatic",
  sourceVariantId: "v1",
  key: "letter",
  original_context: { mood: "quiet", lockedFields: ["title"], perspectives: { [MARA]: "I never told him." } },
};
const story = (memory: Fields = stored) =>
  readStory({
    conversation: { persona_id: "p1", persona_name: "Robin" },
    memories: [memory, { id: "old", title: "Put away", active: false }],
    state: { world_bible: { characters: [{ id: MARA, name: "Mara" }] } },
  }) as RpData;
const only = (data: RpData): StoryMemory => memoriesIn(data)[0] as StoryMemory;
/** The memory as the service has it after the save. */
const kept = (data: RpData, id = "m1") => storedMemory(data.memories.find((row) => row.id === id) as never);

it("shows a stored memory in the module's words, its people by their ids", () => {
  // The story has two rows, but the one with `active: false` counts as archived and is left out.
  expect(memoriesIn(story())).toHaveLength(1);
  // "mara" becomes an id because `idsIn` also looks names up in lower case, while "Old Tobias"
  // matches nobody and stays as he is. "Secret Learned" has no counterpart in the module and comes
  // out as "Other".
  expect(only(story())).toMatchObject({
    summary: "He read it twice.",
    type: "Other",
    significance: "High",
    date: "The third winter",
    whoRemembers: [MARA, "Old Tobias"],
    perspectives: { [MARA]: "I never told him." },
    origin: "canon",
    lockedFields: ["title"],
  });
});

it("an edit changes only its own field, and keeps what the editor can't show", () => {
  const data = story();
  saveMemory(data, {
    ...only(data),
    summary: "He burned it.",
    image: "letter.webp",
    origin: "manual",
    updatedAt: "now",
  });
  const { original_context: context, ...columns } = kept(data);
  // The type is still "Secret Learned", though the editor was given "Other": saveMemory writes a
  // column only if its field differs from what was shown.
  expect(columns).toEqual({ ...kept(story()), what_happened: "He burned it.", original_context: undefined });
  expect(context).toMatchObject({ mood: "quiet", image: "letter.webp", updatedAt: "now" });
  // The record said `origin: "manual"`, but saveMemory has no column for the origin, so an edit
  // can't turn an automatic memory into the member's own.
  expect(data.memories[0]).toMatchObject({ source: "automatic", key: "letter" });
});

test.each([
  [
    { type: "Relationship", significance: "Major" },
    { memory_type: "Relationship Moment", importance: "Critical" },
  ],
  [
    { type: "Injury", significance: "Low" },
    { memory_type: "Injury/Physical Event", importance: "Minor" },
  ],
  [
    { type: "Mission", date: "2024-05-01" },
    { memory_type: "Mission", story_when: "2024-05-01" },
  ],
])("%o is stored as %o, and read again the same", (change, columns) => {
  const data = story();
  saveMemory(data, { ...only(data), ...change } as StoryMemory);
  expect(kept(data)).toMatchObject(columns);
  // Puts the saved columns back into a row and reads it anew. "Major" is stored as "Critical" and
  // must come out as "Major"; "Mission" is in no translation table and passes both ways unchanged.
  expect(only(story({ ...stored, ...kept(data) }))).toMatchObject(change);
});

it("a new memory comes first and is the member's", () => {
  const data = story();
  saveMemory(data, { ...only(data), id: "new", title: "Fresh", lockedFields: [] });
  expect(data.memories.map(({ id, source }) => [id, source]).slice(0, 2)).toEqual([
    ["new", "manual"],
    ["m1", "automatic"],
  ]);
  // Without a stored row every field counts as changed, so the whole record is written: "High"
  // goes back to "Important", and Mara is now named by her id.
  expect(kept(data, "new")).toMatchObject({
    title: "Fresh",
    importance: "Important",
    who_remembers: [MARA, "Old Tobias"],
  });
});

it("a locked field can't be changed, unless the same save unlocks it", () => {
  const data = story();
  expect(() => saveMemory(data, { ...only(data), title: "Ash" })).toThrow("Unlock title before changing it.");
  // The refusal above came before anything was written, so the same story can be used again.
  saveMemory(data, { ...only(data), title: "Ash", lockedFields: [] });
  expect(only(data).title).toBe("Ash");
});

it("only unprotected memories can be deleted, and deleted automatic ones aren't written again", () => {
  const data = story();
  const memory = only(data);
  expect(() => deleteMemory(data, memory)).toThrow("Unlock protected fields before deleting this memory.");
  saveMemory(data, { ...memory, lockedFields: [] });
  // `memory` was read before the unlocking and still lists its lock. That doesn't matter, since
  // deleteMemory takes only the id from it and checks the stored row.
  deleteMemory(data, memory);
  // The entry in `suppressed` is made of the row's `sourceVariantId` and `key`.
  expect([memoriesIn(data), data.suppressed]).toEqual([[], ["memories:v1:letter"]]);
  expect(() => deleteMemory(data, memory)).toThrow("Memory no longer exists.");
});

it("lists everybody whom a memory names, and everything that it can be linked to", () => {
  const data = story();
  // Mara is in the cast and named by the memory, but listed once. Old Tobias is known only from
  // the memory, where his name serves as his id.
  expect(rememberedPeople(data).map(({ name, isPersona, hasLeft }) => [name, isPersona, hasLeft])).toEqual([
    ["Robin", true, undefined],
    ["Mara", false, undefined],
    ["Old Tobias", false, true],
  ]);
  data.relationships = [{ id: "r1", a: "p1", b: MARA }];
  expect(linkablesIn(data).map(({ type, label }) => `${type} ${label}`)).toEqual([
    "character Robin",
    "character Mara",
    "relationship Robin & Mara",
  ]);
  removeFromCast(data, MARA);
  const gone = expect.objectContaining({ id: MARA, name: "Mara", hasLeft: true });
  // With `removedNames` emptied, the name can only come from the relationship, the other place
  // where `formerNames` looks.
  expect(rememberedPeople({ ...data, removedNames: {} })).toContainEqual(gone);
  // Now the other way round: the story is read without relationships, so the name has to outlast
  // being saved in the scene document.
  const scene = documentToSave("scene", story(), data, { conversation: {}, messages: [], memories: [], state: {} });
  expect(rememberedPeople(readStory({ memories: [stored], state: { scene } }) as RpData)).toContainEqual(gone);
});
