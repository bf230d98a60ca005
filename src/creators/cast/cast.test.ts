/*
 * Checks how a chosen cast is read, changed, stored and searched, each time on a new store in
 * memory.
 */
import { expect, it } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { castCharacter, charactersToShow, chosenCast, keepCast } from "./chosen-cast";

const LIBRARY = "rerozora-draft";
/**
 * A missing entry reads as null instead of failing in the parser.
 */
const stored = (text: string | null): unknown => JSON.parse(text ?? "null");

it("shows the samples until a member chooses somebody, and keeps them after that", () => {
  const device = memoryStore();
  expect(chosenCast(device)).toMatchObject({ selected: [0, 1], recent: [] });
  expect(device.all()).toEqual({});
  castCharacter(device, 4, true);
  castCharacter(device, 0, false);
  // Starting from [0, 1], adding 4 and removing 0 leaves [1, 4]. Both count as recent, the latest
  // first, even the one removed.
  expect(chosenCast(device)).toMatchObject({ selected: [1, 4], recent: [0, 4] });
  expect(chosenCast(device).characters).toHaveLength(9);
});

it("changes only the choice, and keeps everything else in the stored library", () => {
  const characters = [{ id: "a", name: "Wren", payload: { fields: {} } }, { id: 7 }];
  const device = memoryStore({ [LIBRARY]: JSON.stringify({ characters, selected: ["gone", 7], other: 1 }) });
  // "gone" matches no character and is dropped; the number 7 stays a number.
  expect(chosenCast(device)).toMatchObject({ selected: [7], recent: [] });
  // The page shows the library's characters in its own form, so a change returns only the choice.
  expect(castCharacter(device, "a", true)).toEqual({ selected: [7, "a"], recent: ["a"] });
  expect(stored(device.read(LIBRARY))).toEqual({ characters, selected: [7, "a"], recent: ["a"], other: 1 });
});

it("says when the device has no room", () => {
  expect(keepCast(memoryStore({}, 100))).toBeNull();
});

it.each([
  [{ onlyRecent: true }, ["Osric", "Maren"]],
  [{ search: "SCHOLAR" }, ["Imani"]],
  [{ order: "az", search: "noble" }, ["Leander", "Osric"]],
  [{ order: "selected", search: "loyal" }, ["Juniper", "Osric"]],
] as const)("finds %j", (shown, names) => {
  const cast = { ...chosenCast(memoryStore()), selected: [5], recent: [3, 0] };
  // Each case overrides only what it names. "scholar" isn't part of the name Imani, so the search
  // covers more than names.
  const found = charactersToShow(cast, { onlyRecent: false, search: "", order: "", ...shown });
  expect(found.map(({ name }) => name)).toEqual(names);
});
