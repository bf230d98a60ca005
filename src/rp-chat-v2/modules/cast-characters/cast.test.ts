/*
 * Pins down how raw rows become characters and how these are counted, searched and sorted. The
 * merging cases use one texting row and one library row of the same person, in both orders. The
 * filter cases compare names in sequence, so they check the sorting as well.
 */
import { expect, it, test } from "vitest";
import type { Fields } from "../../../kit/read";
import { buildChooseCharactersRequest, canonicalizeCast, castCounts, filterCast } from "./cast";

const texting = {
  id: "t1",
  identityId: "ines",
  sourceType: "Texting",
  name: "ines",
  notes: "Types fast.",
  portrait: "t",
};
/**
 * The null notes and the missing portrait let the texting row's values stand, while its name and
 * presence give way.
 */
const library = { id: "l1", identityId: "ines", sourceType: "library", name: "Ines", notes: null, presence: "present" };

// Whichever row comes first gives the id; the library row's values win in either order. An empty
// portrait still counts as a value, unlike null.
test.each<[string, Fields[], Fields]>([
  [
    "a library row speaks for the variant that came first",
    [texting, library],
    { id: "t1", name: "Ines", notes: "Types fast.", portrait: "t", sourceType: "library", presence: "present" },
  ],
  [
    "a variant that comes later lends its picture, and only where there is none",
    [library, texting, { ...texting, id: "t2", portrait: "other" }],
    { id: "l1", name: "Ines", portrait: "t", variantIds: ["l1", "t1", "t2"] },
  ],
  [
    "an empty picture of the library counts, and the variant's goes",
    [texting, { ...library, portrait: "" }],
    { portrait: "", variantIds: ["t1", "l1"] },
  ],
])("%s", (_name, rows, member) => {
  expect(canonicalizeCast(rows)).toMatchObject([{ identityId: "ines", ...member }]);
});

it("rows without an identity aren't merged, and anything that isn't a row is skipped", () => {
  // The blank `identityId` ends the search for an identity before the id "x" is tried, so this row
  // stays unlinked.
  const nobody = canonicalizeCast([null, "text", { name: "One" }, { id: "x", identityId: "  ", name: "Two" }]);
  expect(nobody).toMatchObject([
    { name: "One", identityId: null, needsIdentityReview: true },
    { name: "Two", identityId: null, needsIdentityReview: true },
  ]);
  // On a second pass, the generated ids serve as identities. They differ, so the two still aren't
  // merged.
  expect(new Set(canonicalizeCast(nobody).map(({ id }) => id)).size).toBe(2);
  expect(castCounts({ length: 2 })).toEqual({ total: 0, present: 0, offscreen: 0, unknown: 0 });
  // The two rows of Ines count once. "Present" with a capital isn't a known presence, so it counts
  // as unknown.
  expect(castCounts([texting, library, { id: "x", presence: "Present" }])).toMatchObject({ total: 2, unknown: 1 });
  expect(buildChooseCharactersRequest(undefined, [texting, library])).toMatchObject({
    rpId: "",
    existingIdentityIds: ["ines"],
  });
});

/**
 * Anne has no presence and counts as unknown. She and Wren have no `sourceType`, which the filter
 * treats as "rp".
 */
const CAST = [
  { name: "Wren", presence: "offscreen", aliases: ["The Clockmaker"], updatedAt: "2027-01-03" },
  { name: "Noor", presence: "present", role: "Guide", sourceType: "library" },
  { name: "Anne", updatedAt: "2027-01-04" },
];

// " CLOCK " finds Wren through an alias, whatever the case and outer spaces. Noor has no date and
// so comes last under "recent".
test.each([
  [{}, ["Anne", "Noor", "Wren"]],
  [{ query: " CLOCK " }, ["Wren"]],
  [{ sort: "presence" }, ["Noor", "Wren", "Anne"]],
  [{ sort: "recent" }, ["Anne", "Wren", "Noor"]],
  [{ source: "rp" }, ["Anne", "Wren"]],
  [{ role: "Guide", presence: "present" }, ["Noor"]],
])("%j", (criteria, names) => {
  expect(filterCast(CAST, criteria).map(({ name }) => name)).toEqual(names);
});
