/*
 * Checks how knowledge entries pass from the stored story to their module and back: what a save
 * keeps, moves or refuses, who is listed as knowing something, and what can be deleted. Items to
 * save are taken from a newly read story, so they carry the revision from before any change the
 * test has made.
 */
import { expect, it, test } from "vitest";
import { documentToSave } from "../model/save-plan";
import type { RpData } from "../model/story-data";
import { readStory } from "../model/story-state";
import type { FieldValues } from "../modules/frame/field-values";
import { editedKnowledge } from "../modules/knowledge/editor";
import { type KnowledgeItem, normalizeKnowledge } from "../modules/knowledge/records";
import { deleteKnowledge, knowersIn, knowledgeIn, saveKnowledge } from "./knowledge-records";

/**
 * Its kind is none that the module knows, its image is a field the module can't show, and its
 * title is locked.
 */
const ROW = {
  id: "k",
  title: "The seal",
  description: "New wax.",
  kind: "rumour",
  image: "own.png",
  lockedFields: ["title"],
};
const story = () =>
  readStory({ state: { knowledge: { suspicions: [ROW], facts: [{ id: "f", title: "It rained" }] } } });
const shown = (id = "k"): KnowledgeItem => {
  const item = normalizeKnowledge(knowledgeIn(story())).find((each) => each.id === id);
  if (!item) throw new Error("Not shown.");
  return item;
};

it("a change keeps what the module can't show, and a new kind moves the entry to its list", () => {
  // Only the details differ from what was shown, so the stored kind stays "rumour" although the
  // module shows another. The missing revision counts as 0 and becomes "1".
  const data = story();
  expect(shown().kind).toBe("character_suspicion");
  saveKnowledge(data, { ...shown(), details: "Seen at noon." });
  expect(data.knowledge.find(({ id }) => id === "k")).toMatchObject({
    kind: "rumour",
    image: "own.png",
    details: "Seen at noon.",
    text: "New wax.",
    revision: "1",
    _category: "suspicions",
  });
  expect(data.knowledge.find(({ id }) => id === "k")).not.toHaveProperty("summary");
  saveKnowledge(data, { ...shown("f"), kind: "research" });
  const now = { conversation: {}, messages: [], memories: [], state: { knowledge: { theories: [], facts: [] } } };
  const stored = documentToSave("knowledge", story(), data, now);
  expect(stored).toMatchObject({ facts: [], theories: [{ id: "f", kind: "research" }] });
  // No stored entry has this id, so there is nothing to compare with and the whole item is taken
  // over.
  saveKnowledge(data, { ...shown(), id: "new" });
  // Has to be the same as after the next read. Otherwise it would look like another device's change.
  expect(data.knowledge.at(-1)).toMatchObject({ classification: "Suspicion", _category: "suspicions" });
});

// The stored row has no revision, so "7" can't match it. That is checked before the locks.
test.each<[string, Partial<KnowledgeItem>, string]>([
  ["a locked title", { title: "Seal" }, "Unlock entry title before changing it."],
  ["an older revision", { revision: "7" }, "This record changed. Reopen it before saving."],
])("%s is refused", (_name, change, refusal) => {
  expect(() => saveKnowledge(story(), { ...shown(), ...change })).toThrow(refusal);
});

it("a private entry is hidden until it is revealed, and keeps the list of people who know it", () => {
  // The first two stances belong to Ines. The third belongs to somebody who is not among the known
  // people, so the editor has no field for them and must still keep them: clearing Ines leaves
  // just that one.
  const holders = ["knows", "believes", "suspects"].map((stance, at) => ({ personId: at < 2 ? "c1" : "gone", stance }));
  const data = readStory({ state: { knowledge: { facts: [{ id: "f", isPrivate: true, holders }] } } });
  const [before = null] = normalizeKnowledge(knowledgeIn(data));
  expect(before?.restricted).toBe(true);
  const known = { people: [{ id: "c1", name: "Ines" }], linkables: [] };
  const write = (typed: FieldValues) => editedKnowledge(before, { typed, values: typed, known, id: "", now: "" });
  const revealed = write({ restricted: [] });
  expect(revealed.holders).toEqual(holders);
  expect(write({ "holder:c1": [""] }).holders).toEqual(holders.slice(2));
  // The row was hidden by isPrivate alone. The save has to change that field as well, or the entry
  // would be read as restricted again.
  saveKnowledge(data, revealed);
  expect(knowledgeIn(data)).toMatchObject([{ restricted: false }]);
});

// Wren has left too, but isn't named, since no entry lists c2 as a holder.
it("a person who has left the story is still named if they know something", () => {
  const facts = [{ id: "f", holders: [{ personId: "c1", stance: "knows" }] }];
  const items = [{ id: "r", a: "c1", b: "c2", aName: "Ines", bName: "Wren" }];
  const data = readStory({ state: { knowledge: { facts }, relationship: { items } } }) as RpData;
  expect(knowersIn(data).map(({ name }) => name)).toEqual(["You", "Ines"]);
});

it("a protected entry can't be deleted", () => {
  const data = story();
  expect(() => deleteKnowledge(data, shown())).toThrow("Unlock protected fields before deleting.");
  deleteKnowledge(data, shown("f"));
  expect(data.knowledge.map(({ id }) => id)).toEqual(["k"]);
});
