/*
 * Checks saving, locking and deleting World Bible entries on a story built by the real
 * `readStory`, without mocks. Entries pass through `entriesIn` and `cleanEntry` first, so they
 * have the form in which the module hands them back. The results are then checked in the stored
 * rows.
 */
import { expect, it, test } from "vitest";
import { categoryIndex } from "../model/categories";
import type { RpData } from "../model/story-data";
import { readStory } from "../model/story-state";
import { cleanEntry, type WorldBibleEntry } from "../modules/world-bible/entries";
import { deleteEntry, entriesIn, saveEntry } from "./world-bible-records";

const stored = {
  id: "l1",
  title: "Lamp room",
  description: "High up.",
  source_kind: "Automatic",
  sourceVariantId: "v1",
  key: "place",
  fields: { parentLocation: "Harbour" },
  lockedFields: ["name", "parentLocation"],
  image_url: "kept",
};
/**
 * Builds a story anew at each call, because saving and deleting change the one they are given.
 */
const story = (): Pick<RpData, "bible" | "suppressed"> =>
  readStory({ state: { world_bible: { locations: [stored] } } });
const shown = (data = story()): WorldBibleEntry => cleanEntry(entriesIn(data as never).find(({ id }) => id === "l1"));

it("a saved entry keeps its origin, and everything that the module doesn't know", () => {
  const data = story();
  saveEntry(data, { ...shown(), description: "Higher." });
  saveEntry(data, cleanEntry({ id: "new", name: "Quay", description: "Wet." }, "locations"));
  expect(data.bible[categoryIndex("locations")]).toMatchObject([
    { id: "l1", text: "Higher.", title: "Lamp room", source: "automatic", image_url: "kept", key: "place" },
    { id: "new", title: "Quay", text: "Wet.", source: "manual" },
  ]);
});

// The last value is the expected refusal. Left empty, it means that the save must go through.
test.each<[string, Partial<WorldBibleEntry>, string]>([
  ["a locked name", { name: "Lantern" }, "Unlock location name before changing it."],
  [
    "a locked field of its category",
    { fields: { parentLocation: "Sea" } },
    "Unlock parent location before changing it.",
  ],
  ["unlocking and changing at once", { name: "Lantern", lockedFields: [] }, ""],
  ["what another screen owns", { category: "characters" }, "Use the shared RP editor for this record."],
])("%s", (_name, change, refusal) => {
  const save = () => saveEntry(story(), { ...shown(), ...change });
  if (refusal) expect(save).toThrow(refusal);
  else expect(save).not.toThrow();
});

it("a deleted automatic entry isn't written again, and protected entries can't be deleted", () => {
  const data = story();
  expect(() => deleteEntry(data, shown())).toThrow("Unlock protected fields before deleting this entry.");
  // Saving without locked fields lifts the protection, so the next deletion succeeds.
  saveEntry(data, { ...shown(), lockedFields: [] });
  deleteEntry(data, shown());
  // The suppressed key joins the category's place, the variant that the entry came from and its
  // own key.
  expect([data.bible[categoryIndex("locations")], data.suppressed]).toEqual([[], ["bible-6:v1:place"]]);
  // `shown()` reads a fresh story here, so the entry is intact but its row is gone from `data`.
  expect(() => deleteEntry(data, shown())).toThrow("Entry no longer exists.");
});
