/*
 * Checks what comes out when the device's and the account's copies of a synced list have drifted
 * apart: which entries stay, which version stands, and where the words of the other one go. Most
 * cases pass plain values through `joined`, which turns them into JSON, runs `join` with the marks
 * of the last common copy and parses the result. It also joins each result a second time, so every
 * such case covers a repeated sync too. The cases share no state, so their order doesn't matter.
 */
import { describe, expect, it } from "vitest";
import { type Fields, parseJson, recordOf } from "../../kit/read";
import { marksOf } from "./content";
import { join } from "./join";

/**
 * The keys decide the form of the test values: drafts and scenarios are plain arrays, the library
 * and personas are records with a list and choices inside, and notes are a record by name.
 */
const DRAFTS = "rerozora.preview.character.savedDrafts.v1";
const LIBRARY = "rerozora-draft";
const SCENARIOS = "rerozora-scenarios";
const PERSONAS = "rerozora-personas";
const NOTES = "rerozora-favorite-details";

/** Joins both sides. `before` is the copy that was last equal on both, if the device remembers one. */
function joined(key: string, own: unknown, theirs: unknown, before?: unknown) {
  // Without `before` there are no marks, as on a device that has never synced. An entry missing on
  // one side can't be told from a deleted one then. `marksOf` returns null for a value of the
  // wrong form, but `marks` takes only undefined.
  const marks = before === undefined ? undefined : (marksOf(key, JSON.stringify(before)) ?? undefined);
  const sides = [own, theirs].map((side) => JSON.stringify(side)) as [string, string];
  const first = join(key, ...sides, { marks });
  if (!first) return null;
  // If the answer gets lost, the device joins its list with the result that it has sent.
  expect(join(key, sides[0], first.value, { marks })?.value).toBe(first.value);
  // `drafts` stays apart from the value because these entries belong in the list of another key.
  return { value: parseJson(first.value), drafts: first.drafts };
}

const draft = (id: string, description = id, updated = "1"): Fields => ({ id, description, updated });
const [a, b, c] = ["a", "b", "c"].map((id) => draft(id)) as [Fields, Fields, Fields];
/**
 * Such an entry is named by the fingerprint of its content, so an edit looks like one entry
 * deleted and another added.
 */
const noId = (description: string) => ({ description });

describe("a list that was changed on the device and in the account", () => {
  // Each row holds the title, the device's list, the account's list, the last common copy and the
  // expected result. Order counts: [c, a] and [a, b] after [a] give [c, a, b], with the device's
  // entries first.
  it.each<[string, Fields[], Fields[], Fields[] | undefined, Fields[]]>([
    ["has the entries that were added on either side", [c, a], [a, b], [a], [c, a, b]],
    ["doesn't have entries that were deleted on either side", [b, c], [a, b], [a, b, c], [b]],
    [
      "keeps an entry that was changed in the account and deleted here",
      [],
      [draft("a", "newer")],
      [a],
      [draft("a", "newer")],
    ],
    [
      "keeps an entry that was changed here and deleted in the account",
      [draft("a", "newer"), b],
      [b],
      [a, b],
      [draft("a", "newer"), b],
    ],
    ["has all entries if the device remembers no common copy", [a], [b], undefined, [b, a]],
    [
      "has the changes of both sides",
      [draft("a", "newer"), b],
      [a, draft("b", "newer")],
      [a, b],
      [draft("a", "newer"), draft("b", "newer")],
    ],
    [
      "tells entries without an id apart by their content",
      [noId("x"), noId("new")],
      [noId("x"), noId("y")],
      [noId("x"), noId("y")],
      [noId("x"), noId("new")],
    ],
    [
      "drops an older version if the newer one contains all of its text",
      [draft("a", "tall, and dark", "3")],
      [draft("a", "tall", "2")],
      [a],
      [draft("a", "tall, and dark", "3")],
    ],
  ])("%s", (_, own, theirs, before, all) => {
    expect(joined(DRAFTS, own, theirs, before)?.value).toEqual(all);
  });

  it("keeps both versions of an entry that both sides have changed, the newer one first", () => {
    const [mine, yours] = [draft("a", "brave", "3"), draft("a", "shy", "2")];
    // Swapping the sides shows that the time decides here, not the side: "3" stands before "2"
    // either way.
    for (const [own, theirs] of [
      [mine, yours],
      [yours, mine],
    ] as const) {
      expect(joined(DRAFTS, [own], [theirs], [a])?.value).toEqual([
        mine,
        { ...yours, id: expect.stringContaining("kept-") },
      ]);
    }
  });
});

it("moves the older version of a saved creation to My Drafts, but not if another member has published it", () => {
  // The picture's address contains `updated`, so two versions differ in picture as well as in
  // words. The row and its draft have different ids, "s" and "d".
  const saved = (description: string, updated: string) => ({
    ...{ id: "s", name: "Mira", ownedByUser: true, image: `https://x/${updated}` },
    creatorDraft: { id: "d", title: "Mira", description, updated },
  });
  const published = (description: string) => ({ id: "p", name: "Osric", description, ownedByUser: false });
  const own = { characters: [saved("brave", "3"), published("old")] };
  const theirs = { characters: [saved("shy", "2"), published("new")] };
  // The common copy is an empty list, so both sides count as having changed "s" and "p".
  const { value, drafts } = joined(LIBRARY, own, theirs, { characters: [] }) ?? {};
  expect(value).toEqual({ characters: [saved("brave", "3"), published("new")] });
  expect(drafts).toMatchObject([{ key: DRAFTS, draft: { title: "Mira", description: "shy", image: "https://x/2" } }]);

  // A new name from My Drafts is only in the row, not in its draft.
  const story = (title: string, description: string) => ({
    ...{ id: "s", status: "saved", title },
    creatorDraft: { title: "Sea", description },
  });
  expect(joined(SCENARIOS, [story("Bay", "calm")], [story("Sea", "rough")], [])?.value).toMatchObject([
    story("Sea", "rough"),
    { status: "draft", creatorDraft: { title: "Bay", description: "calm" } },
  ]);
});

it("takes each choice from the side that has changed it, and from this device if both have", () => {
  const people = [{ id: "x" }, { id: "y" }, { id: "z", formerId: 9 }];
  const library = (selected: unknown[], recent: unknown[], characters: unknown[] = people) => ({
    selected,
    recent,
    characters,
  });
  const choose = (own: unknown, theirs: unknown, before: unknown) => joined(LIBRARY, own, theirs, before)?.value;
  expect(choose(library(["x"], []), library([], ["y"]), library([], []))).toEqual(library(["x"], ["y"]));
  expect(choose(library(["x"], []), library(["y"], []), library([], []))).toEqual(library(["x"], []));
  // One selected character has a new id since it was saved to the account, the other one was deleted.
  const before = library([], [], [{ id: 9, ownedByUser: true }, { id: "w" }, ...people.slice(0, 2)]);
  // The account no longer has 9 and "w", but "z" names 9 as its `formerId`. The selection [9, "w"]
  // therefore becomes ["z"]: 9 is translated, and "w" is dropped.
  expect(choose({ ...before, selected: [9, "w"] }, library([], []), before)).toEqual(library(["z"], []));
  const personas = (defaultId: unknown, ...ids: string[]) => ({
    personas: ids.map((id) => ({ id })),
    defaultId,
    recent: [],
  });
  // This device chose "b" as the default, but the account has deleted "b". The default falls back
  // to the first persona left, "a".
  expect(joined(PERSONAS, personas("b", "a", "b"), personas("a", "a"), personas("a", "a", "b"))?.value).toEqual(
    personas("a", "a"),
  );
});

it("keeps the account's persona and a copy of this device's, unless one contains all text of the other", () => {
  const persona = (description: string, more: Fields = {}) => ({
    id: "p",
    name: "Ayla",
    description,
    created: "1",
    ...more,
  });
  // The common copy has an empty description, so both sides count as changed.
  const meet = (own: Fields, theirs: Fields) =>
    recordOf(joined(PERSONAS, { personas: [own] }, { personas: [theirs] }, { personas: [persona("")] })?.value)
      .personas;
  expect(meet(persona("brave"), persona("shy"))).toEqual([
    persona("shy"),
    { ...persona("brave"), id: expect.any(Number), name: "Ayla (Copy)", favorite: false },
  ]);
  // Only words and pictures decide whether something would be lost, so the account's `favorite`
  // goes without leaving a copy.
  expect(meet(persona("brave"), persona("", { favorite: true }))).toEqual([persona("brave")]);
  // The newer version is based on the older one, but doesn't have its notes.
  const older = persona("shy", { updated: "1", notes: "Hums." });
  // `over` names the older version's time, "1", so "shy" was replaced on purpose and no copy is
  // kept. The notes are still carried over, since they may have been written separately.
  const newer = persona("brave", { updated: "3", over: ["1", "2"], preferences: "Slow" });
  for (const [own, theirs] of [[older, newer] as const, [newer, older] as const]) {
    expect(meet(own, theirs)).toEqual([{ ...newer, notes: "Hums." }]);
  }
});

it("adds this device's note below the account's, and the tags of both", () => {
  const note = (text: string, ...tags: string[]) => ({ "rp:sea": { note: text, tags } });
  expect(joined(NOTES, note("Mine", "a"), note("Theirs", "b"), {})?.value).toEqual(note("Theirs\n\nMine", "b", "a"));
  // "Read it" is already contained in the longer note, so it isn't repeated above it.
  expect(joined(NOTES, note("Read it again"), note("Read it"), {})?.value).toEqual(note("Read it again"));
});

it("leaves out the samples of a new device, and deletes nothing if a list is missing", () => {
  const samples = [
    { id: 0, name: "Liora", favorite: true },
    { id: 1, name: "Tamsin", notes: "Like my sister" },
  ];
  // Despite its name, `own` is passed as the account's side here. The device's side is the
  // samples, of which only the one with notes is expected to stay.
  const own = { personas: [{ id: "p", name: "Ayla" }], defaultId: "p" };
  expect(joined(PERSONAS, { personas: samples, defaultId: 0 }, own)?.value).toMatchObject({
    personas: [own.personas[0], samples[1]],
  });
  // The device's record has no `characters` at all, which must not be read as "a" having been
  // deleted, although the marks list it.
  expect(joined(LIBRARY, { selected: [] }, { characters: [a] }, { characters: [a] })?.value).toMatchObject({
    characters: [a],
  });
});

it("joins only lists", () => {
  // The first key isn't one of a list. The second one is, but its value is a record where an array
  // is needed.
  expect(["rerozora-scenario-current", DRAFTS].map((key) => join(key, '{"id":1}', '{"id":2}'))).toEqual([null, null]);
});
