/*
 * Checks how the device's lists and the account's items are joined into one list, and how an item
 * from the account is then kept on the device. Versions are compared by the `updated` value inside
 * the creator's draft, for which short texts such as "1" and "2" are enough here.
 */
import { expect, it } from "vitest";
import { mapItem } from "../../backend/transport/records";
import { memoryStore } from "../../kit/memory-store";
import type { Fields } from "../../kit/read";
import { keepCharacter, storedCharacter } from "../character/stored";
import { creationsOf } from "./creations";

/**
 * An item as the account returns it. `more` is spread last, so a test can override the visibility
 * or the type.
 */
const stored = (id: string, title: string, updated: string, more: Fields = {}) => ({
  ...{ id, title, item_type: "character", visibility: "Private", content_rating: "NSFW", canon_mode: "Canon" },
  ...{ tags: ["tall"], source_name: "Original" },
  payload: { description: "Who they are.", mode: "advanced", creatorDraft: { id: "d", title, updated, fields: {} } },
  ...more,
});
const onDevice = (id: string | number, title: string, updated: string) => ({
  ...{ id, title, ownedByUser: true, creatorVersion: "unified-v1", creatorDraft: { id: "d", title, updated } },
});

it("shows what is in the account or only on the device, each creation once and in its newest version", () => {
  const device = memoryStore({
    "rerozora-draft": JSON.stringify({
      characters: [
        { id: 0, name: "Osric" },
        onDevice("a", "Ann, older", "1"),
        onDevice("b", "Bob, saved since", "3"),
        onDevice(9, "Made in passing", ""),
        onDevice("p", "Published since", "1"),
      ],
    }),
    "rerozora-scenarios": JSON.stringify([
      { id: 7, title: "Short one", status: "saved" },
      { id: 8, status: "draft" },
    ]),
  });
  // The account has "2" for both `a` and `b`, while the device has "1" and "3". So Ann comes from
  // the account, and Bob from the device.
  const items = [
    stored("c", "Cleo, from the phone", "2"),
    stored("b", "Bob", "2"),
    stored("a", "Ann", "2"),
    stored("p", "Published since", "1", { visibility: "Public" }),
    stored("w", "A world", "1", { item_type: "world" }),
    stored("s", "Story", "1", { item_type: "scenario" }),
  ].map(mapItem);
  const shown = creationsOf(device, items).map(({ title, isSaved, newer }) => [title, isSaved, newer !== null]);
  // The order counts too: scenarios come first, then characters. Osric, the scenario that is still
  // a draft, the world and the published character are left out.
  expect(shown).toEqual([
    ["Short one", false, false],
    ["Story", true, true],
    ["Ann", true, true],
    ["Bob, saved since", true, false],
    ["Made in passing", false, false],
    ["Cleo, from the phone", true, true],
  ]);
  // Without an answer from the account, the published character stays in the list, as nothing
  // shows that it is public. The rows with the ids 7 and 9 count as unsaved, and those with text
  // ids as saved.
  expect(creationsOf(device, null).map(({ isSaved }) => isSaved)).toEqual([false, true, true, false, true]);
});

it("puts a creation from the account into the device's list with all that was chosen for it", () => {
  const device = memoryStore();
  const [creation] = creationsOf(device, [mapItem(stored("c", "Cleo", "2"))]);
  if (!creation?.newer) throw new Error("The account has one.");
  expect(keepCharacter(device, creation.newer)).toBe(true);
  // The character is found by the id of its draft, `d`, although it is stored under the account's
  // id, `c`.
  expect(storedCharacter(device, { id: "d" })).toMatchObject({
    ...{ id: "c", name: "Cleo", description: "Who they are.", content_rating: "NSFW", canon_mode: "Canon" },
    ...{ tags: ["tall"], creatorMode: "advanced", ownedByUser: true, payload: { description: "Who they are." } },
  });
  // Both sides now have "2", and an equal version is not a newer one.
  expect(creationsOf(device, [mapItem(stored("c", "Cleo", "2"))])[0]?.newer).toBeNull();
});
