/*
 * Checks the rules for pairs without a page: how raw rows become people and pairs, how the list is
 * filtered and sorted, which changes are accepted, and which picture addresses are kept. `PEOPLE`
 * and `PAIRS` are made by the normalizers themselves and shared by several tests. A change to
 * their rows can therefore alter results further down.
 */
import { expect, it, test } from "vitest";
import {
  applyManualPatch,
  filterRelationships,
  imageSrc,
  normalizeCharacters,
  normalizeRelationships,
  pairId,
  relationshipRequest,
  safeModelChange,
} from "./pairs";

/**
 * The third row is Ines again once its id is trimmed: her first name stays, and only the empty
 * role and portrait are filled. The last row has no id and is dropped.
 */
const PEOPLE = normalizeCharacters([
  { id: "ines", name: "Ines" },
  { identityId: "robin", name: "Robin", kind: "persona" },
  { identityId: " ines ", name: "Somebody else", role: "Keeper", portrait: "assets/ines.webp" },
  { id: "wren" },
  { name: "Nobody" },
]);

it("each person and each pair is listed once, whichever of the two is named first", () => {
  expect(PEOPLE).toEqual([
    { identityId: "ines", name: "Ines", role: "Keeper", portrait: "assets/ines.webp", kind: "character" },
    { identityId: "robin", name: "Robin", role: "", portrait: "", kind: "persona" },
    { identityId: "wren", name: "Unnamed", role: "", portrait: "", kind: "character" },
  ]);
  // Of the five rows two remain: the second repeats the first pair in the other order, the third
  // names somebody unknown, and the fourth has one person twice.
  const pairs = normalizeRelationships(
    [
      { participants: ["robin", "ines"], trust: " Growing ", tags: ["a", " ", "b", "c", "d", "e", "f"], revision: 0 },
      { aId: "ines", bId: "robin", trust: "Broken" },
      { participants: ["ines", "gone"] },
      { participants: ["ines", "ines"] },
      { aId: "wren", bId: "robin", locks: { trust: "true", phase: true }, source: "Manual" },
    ],
    PEOPLE,
  );
  // The blank tag is dropped before the limit of five applies, so "e" stays and "f" goes. The
  // string "true" is no lock, and "Manual" with a capital isn't "manual".
  expect(pairs).toMatchObject([
    { id: "4:ines|5:robin", trust: "Growing", tags: ["a", "b", "c", "d", "e"], revision: 0, source: "canon" },
    { id: "5:robin|4:wren", locks: { trust: false, phase: true }, source: "canon", revision: null },
  ]);
  expect([pairId("bob", "al"), pairId("al", " bob ")]).toEqual(["2:al|3:bob", "2:al|3:bob"]);
  for (const [a, b] of [
    ["al", " al"],
    ["", "al"],
  ]) {
    expect(() => pairId(a, b)).toThrow("Select two different existing identities.");
  }
});

const PAIRS = normalizeRelationships(
  [
    { participants: ["wren", "robin"], tags: ["Tension"], updatedAt: "2027-01-02", summary: "Lamps." },
    { participants: ["robin", "ines"], trust: "Growing", updatedAt: "2027-01-01" },
  ],
  PEOPLE,
);

// By name, "Robin ↔ Ines" comes before "Unnamed ↔ Robin". The search for "lamps" finds nothing
// because the summary isn't searched.
test.each([
  [{}, ["robin", "wren"]],
  [{ sort: "updated" }, ["wren", "robin"]],
  [{ search: " INES " }, ["robin"]],
  [{ search: "lamps" }, []],
  [{ tag: "tension" }, ["wren"]],
  [{ character: "ines" }, ["robin"]],
])("%j", (criteria, first) => {
  expect(filterRelationships(PAIRS, PEOPLE, criteria).map(({ participants }) => participants[0])).toEqual(first);
});

it("members can change every field, the engine only those that aren't locked", () => {
  const [pair] = PAIRS;
  if (!pair) throw new Error("There is no pair.");
  const written = applyManualPatch(pair, { trust: " Deep " }, { trust: true }, { timestamp: "now" });
  expect(written).toEqual({
    ...pair,
    trust: "Deep",
    locks: { ...pair.locks, trust: true },
    source: "manual",
    updatedAt: "now",
  });
  // `trust` is locked and is reported, while the unknown `other` is left out of both results.
  const { record, rejected } = safeModelChange(written, { trust: "Gone", phase: "New", other: 1 } as never);
  expect([record, rejected]).toEqual([{ ...written, phase: "New" }, ["trust"]]);
  expect(() => relationshipRequest("rp", "update")).toThrow("Invalid processing mode");
});

test.each([
  ["./assets/a.png", true],
  ["assets/a-b.webp", true],
  ["assets/../a.png", false],
  ["//elsewhere.example/a.png", false],
  ["http://pictures.example/a.png", false],
  ["https://pictures.example/a b.png", false],
  ["HTTPS://pictures.example/a.png", true],
  ["data:image/svg+xml;base64,AAAA", false],
  ["data:image/PNG;base64,AAAA", true],
])("a picture at %s", (address, isKept) => {
  expect(imageSrc(address)).toBe(isKept ? address : "");
});
