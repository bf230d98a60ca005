/*
 * Checks how stored relationships, which name people by row ids, are matched to pairs of
 * identities, and how saves and removals find their way back to the right row. Each test begins
 * with `story()` and reads through `shown`, which takes the same two normalising steps that
 * `savePair` uses for its merge. The tests change the story's data directly and then look at both
 * the shown pairs and the stored rows, since some rows are stored without being shown.
 */
import { expect, it, vi } from "vitest";
import type { RpData } from "../model/story-data";
import { readStory } from "../model/story-state";
import {
  normalizeCharacters,
  normalizeRelationships,
  pairId,
  type RelationshipPair,
} from "../modules/relationships/pairs";
import { relationshipsIn, removePair, savePair } from "./relationship-records";

/**
 * Each row is there for a case. The first and last join the same two people in opposite order, and
 * the earlier one is shown. "odd" joins somebody with themselves, so it is reported and hidden.
 * "r2" refers to a person outside the cast, whose name is known only from the row.
 */
const PAIRS = [
  { id: "r1", a: "p1", b: "c1", hurt: "The logbook.", trust: 3, tags: ["a", "b", "c", "d", "e", "f"], revision: 4 },
  { id: "odd", a: "c1", b: "c1" },
  { id: "r2", a: "c1", b: "gone", bName: "Wren" },
  { id: "r3", a: "c1", b: "p1", trust: "An older record." },
];

const story = (): RpData =>
  readStory({
    conversation: { persona_id: "p1", persona_name: "Robin" },
    state: {
      world_bible: { characters: [{ id: "c1", identityId: "ines", name: "Ines" }] },
      relationship: { items: PAIRS },
    },
  }) as unknown as RpData;

function shown(data: RpData): RelationshipPair[] {
  const { characters, relationships } = relationshipsIn(data);
  return normalizeRelationships(relationships, normalizeCharacters(characters));
}
const first = (data: RpData): RelationshipPair => {
  const [pair] = shown(data);
  if (!pair) throw new Error("There is no pair.");
  return pair;
};
/**
 * Made of identities, not row ids: Ines has the row id "c1" but the identity "ines".
 */
const ROBIN_AND_INES = pairId("p1", "ines");

it("a relationship is found by its two people, even if one of them has left", () => {
  const report = vi.fn();
  const { characters } = relationshipsIn(story(), report);
  expect(characters).toMatchObject([
    { identityId: "p1", name: "Robin", kind: "persona" },
    { identityId: "ines", name: "Ines" },
    { identityId: "gone", name: "Wren", role: "Previously in this RP" },
  ]);
  // The one report is for "odd". A second row for the same two people isn't a failure, so "r3"
  // causes none.
  expect(report).toHaveBeenCalledOnce();
  expect(shown(story())).toMatchObject([
    { id: ROBIN_AND_INES, unresolvedHurt: "The logbook.", trust: "3", revision: 4 },
    { participants: ["ines", "gone"] },
  ]);
});

it("a saved relationship keeps what the screen can't show", () => {
  const data = story();
  const pair = { ...first(data), phase: "Allies" };
  // Taken before the save, so it still has the old phase and revision 4. The later steps use it as
  // the view of a device that is behind.
  const opened = first(data);
  savePair(data, pair, opened, () => {});
  expect(data.relationships[0]).toMatchObject({ ...PAIRS[0], phase: "Allies", revision: 5 });
  // The member hasn't changed this text, so the service's next one has to show.
  expect(data.relationships[0]).not.toHaveProperty("unresolvedHurt");
  expect(data.relationships).toHaveLength(PAIRS.length);

  // Another device has had the relationship open since before this change.
  savePair(data, { ...opened, trust: "5" }, opened, () => {});
  expect(first(data)).toMatchObject({ phase: "Allies", trust: "5" });
  // Expects an error that reads as a sentence, and returns the number of rows so that each call
  // also shows that nothing was added.
  const refused = (given: RelationshipPair, before?: RelationshipPair) => {
    expect(() => savePair(data, given, before, () => {})).toThrow(/^\w.*\.$/);
    return data.relationships.length;
  };
  // Three refusals: the phase was "Allies" by now and is changed to "Rivals" from an older view,
  // the pair exists although none was opened, and an opened pair can't be found by its id.
  expect(refused({ ...opened, phase: "Rivals" }, opened)).toBe(PAIRS.length);
  expect(refused(pair)).toBe(PAIRS.length);
  expect(refused({ ...pair, id: "x" }, opened)).toBe(PAIRS.length);

  const fresh = { ...pair, id: pairId("p1", "gone"), participants: ["p1", "gone"] as const };
  savePair(data, fresh, undefined, () => {});
  const added = { a: "p1", b: "gone", bName: "Wren", source: "manual", revision: 1 };
  // Another device that adds the same relationship gives it the same id, and so does a read of one without an id.
  const items = [{ a: "gone", b: "p1" }];
  const { relationships } = readStory({ state: { relationship: { items } } });
  expect(data.relationships.at(-1)).toMatchObject({ ...added, id: relationships[0]?.id });
});

it("a person who has left and was added again gets a new relationship", () => {
  const data = story();
  data.relationships = [];
  const participants = ["p1", "ines"] as const;
  const pair = { ...first(story()), id: ROBIN_AND_INES, participants };
  savePair(data, pair, undefined, () => {});
  // The identity stays "ines" while the row id changes. The first relationship still points to
  // "c1", so it no longer matches this pair, and the second save adds a row with an id of its own.
  data.cast = data.cast.map((member) => ({ ...member, id: "library-ines" }));
  savePair(data, pair, undefined, () => {});
  expect(new Set(data.relationships.map(({ id }) => id)).size).toBe(2);
});

it("an edit makes up no name for a person whose name isn't known", () => {
  const data = story();
  // Index 2 is "r2", because the hidden "odd" is still stored before it. With `bName` empty,
  // nothing in the story tells who "gone" was.
  data.relationships = [{ ...data.relationships[2], bName: "" } as RpData["relationships"][number]];
  savePair(data, { ...first(data), phase: "Allies" }, first(data), () => {});
  expect(data.relationships).toMatchObject([{ aName: "Ines", bName: "", phase: "Allies" }]);
});

it("a removed relationship isn't replaced by an older one of the same two people", () => {
  const data = story();
  expect(() => removePair(data, { pairId: ROBIN_AND_INES, revision: 1 }, () => {})).toThrow(
    "This relationship changed. Reopen it before removing.",
  );
  // Both "r1" and "r3" go, though the revision is compared only with "r1", the first match. If
  // "r3" stayed, it would be shown in its place.
  removePair(data, { pairId: ROBIN_AND_INES, revision: 4 }, () => {});
  expect(data.relationships.map(({ id }) => id)).toEqual(["odd", "r2"]);
  expect(() => removePair(data, { pairId: ROBIN_AND_INES, revision: 4 }, () => {})).toThrow(
    "Relationship is no longer available.",
  );
});
