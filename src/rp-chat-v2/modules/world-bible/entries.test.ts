/*
 * Checks how loose values become entries, which rows a category lists and counts, how search,
 * source and sort narrow and order them, and which picture texts give an address. The rows are
 * built inside each test and passed as arguments, so the tests share no state.
 */
import { expect, it, test } from "vitest";
import { categoryItems, categoryStats, cleanEntry, filterItems, pictureOf } from "./entries";

it("reads an entry from any value", () => {
  expect(cleanEntry(undefined, "locations")).toMatchObject({ id: "", category: "locations", fields: {}, active: true });
  // The number 7 and the text "7" are both turned into "7" before duplicates are dropped, so three
  // related ids leave two.
  expect(cleanEntry({ id: 7, source: "canonical", relatedIds: [7, "7", 8], fields: [], active: false })).toMatchObject({
    id: "7",
    source: "canon",
    relatedIds: ["7", "8"],
    fields: {},
    active: false,
  });
});

it("lists a category's own entries once, and the records of other screens as they are", () => {
  const entry = (id: string, others = {}) => ({ id, category: "locations", name: id, ...others });
  const entries = [
    entry("a"),
    entry("a", { name: "twin" }),
    entry("b", { active: false }),
    entry("c", { category: "x" }),
  ];
  // The twin has the same id as the first row and loses to it, b is inactive, and c belongs to
  // another category.
  expect(categoryItems("locations", entries).map(({ name }) => name)).toEqual(["a"]);
  const shared = { characters: [{ id: "m", locked: true, source: "canon" }] };
  expect(categoryItems("characters", entries, shared)).toEqual([{ ...shared.characters[0], recordType: "character" }]);
  const told = [{ id: "t", category: "current_state", name: "The power is cut" }];
  expect(categoryItems("current_state", told, { scene: { id: "s" } }).map(({ id }) => id)).toEqual(["s", "t"]);
  expect(categoryStats("characters", [], shared)).toEqual({ count: 1, locked: 1, fromCanon: 1 });
  expect(categoryStats("current_state")).toEqual({ count: 0, locked: 0, fromCanon: 0 });
  // Plain objects inherit a member of this name, so a careless lookup by key would find something.
  expect(() => categoryItems("constructor")).toThrow("Unknown World Bible category");
});

test.each([
  ["accents don't matter", { search: "cafe" }, ["Café"]],
  ["fields and roles are searched", { search: "KEEPER" }, ["Mara"]],
  ["by name", { sort: "name" }, ["Café", "Mara", "Quay"]],
  ["the most recent first, the undated last", {}, ["Quay", "Café", "Mara"]],
  ["without a source it is the member's", { source: "manual" }, ["Café", "Mara"]],
])("%s", (_name, narrowing, names) => {
  const rows = [
    { name: "Café", updatedAt: "2026-01-01" },
    { title: "Mara", role: "Lamp keeper" },
    { name: "Quay", source: "canon", updatedAt: "2026-02-01" },
  ];
  // Mara has no date, which counts as time 0 and sorts last. That row has only a title, hence the
  // fallback.
  expect(filterItems(rows, narrowing).map(({ name, title }) => name ?? title)).toEqual(names);
});

test.each([
  ["https://x.example/a.png", "https://x.example/a.png"],
  ["hall_2.webp", "/base/hall_2.webp"],
  ["../hall.webp", ""],
  ["hall.png", ""],
  ["javascript:1", ""],
])("the picture %s", (image, address) => expect(pictureOf(image, (name) => `/base/${name}`)).toBe(address));
