/*
 * Reads the sample story, changes one value in each of several places, and checks that the
 * documents to be saved differ from the stored ones in those values only.
 */
import { expect, test } from "vitest";
import { jsonCopy } from "../../kit/json";
import { storedMemory } from "./rows";
import { changedDocuments, documentToSave } from "./save-plan";
import { readStory } from "./story-state";
import { MEMORY, STATE } from "./unknown-fields-sample";

test("an edit of one word in each document leaves everything else in the story as it was", () => {
  const stored = { messages: [], conversation: { title: "Skerry" }, memories: [MEMORY], state: STATE };
  const before = readStory(stored);
  const mine = jsonCopy(before);
  mine.sceneNotes = "Sleet.";
  // Without such a row the edit would land in a throwaway object, and the comparison with
  // `expected` would fail.
  Object.assign(mine.bible[0]?.[0] ?? {}, { title: "Reworded" });
  Object.assign(mine.cast[0] ?? {}, { role: "Pilot" });
  Object.assign(mine.timeline[0] ?? {}, { phase: "Noon" });
  Object.assign(mine.relationships[0] ?? {}, { trust: "Growing" });
  Object.assign(mine.knowledge[0] ?? {}, { title: "Reworded" });
  const saved = Object.fromEntries(
    changedDocuments(before, mine).map((type) => [type, documentToSave(type, before, mine, stored)]),
  );

  // A clone, since `STATE` is shared and `stored` still points to it.
  const expected = structuredClone(STATE) as typeof STATE & Record<string, unknown>;
  expected.scene.notes = "Sleet.";
  Object.assign(expected.world_bible.overview[0] ?? {}, { title: "Reworded" });
  Object.assign(expected.world_bible.characters[0] ?? {}, { role: "Pilot" });
  Object.assign(expected.world_bible.story_timeline[0] ?? {}, { phase: "Noon" });
  Object.assign(expected.relationship.items[0] ?? {}, { trust: "Growing" });
  Object.assign(expected.knowledge.facts[0] ?? {}, { title: "Reworded" });
  // No edit touches these two, so no saved document is expected for them.
  const { imports: _, activity: __, ...written } = expected;
  // Tolerates additional fields, but not a lost or altered one, nor a list of another length.
  expect(saved).toMatchObject(written);

  const [memory] = before.memories;
  if (!memory) throw new Error("The story has one.");
  const { id: ___, ...columns } = MEMORY;
  // Stricter than the check above: an additional column with a value fails too.
  expect(storedMemory({ ...memory, text: "It rose at night." })).toEqual({
    ...columns,
    what_happened: "It rose at night.",
  });
});
