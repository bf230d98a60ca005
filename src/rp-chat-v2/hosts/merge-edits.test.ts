/*
 * Merges one edit of an entry with different states that another device may have left. Each case
 * gives the entry as it is now and the fields expected after the merge, or null if the merge must
 * be refused.
 */
import { expect, test } from "vitest";
import { mergeEntryEdit } from "./merge-edits";

const opened = { name: "Hall", description: "Cold.", fields: { use: "Feasts" }, tags: ["old"], updatedAt: "1" };

test.each([
  ["another field", { ...opened, fields: { use: "Trials" } }, { description: "Warm.", fields: { use: "Trials" } }],
  ["the same words", { ...opened, description: "Warm." }, { description: "Warm." }],
  ["another entry of a list", { ...opened, tags: ["old", "north"] }, { tags: ["old", "north", "mine"] }],
  ["all of it", undefined, { description: "Warm." }],
  ["the same field", { ...opened, description: "Burnt down." }, null],
])("an entry in which another device has changed %s", (_what, now, saved) => {
  const mine = { ...opened, description: "Warm.", tags: ["old", "mine"], updatedAt: "2" };
  // All three `updatedAt` differ ("1", "2", "3"), which is no conflict: mergeEntryEdit gives the
  // member's "2" to the other two before it compares.
  const save = () => mergeEntryEdit(opened, mine, now && { ...now, updatedAt: "3" });
  if (saved) expect(save()).toMatchObject({ ...saved, updatedAt: "2" });
  else expect(save).toThrow("This record changed. Reopen it before saving.");
});
