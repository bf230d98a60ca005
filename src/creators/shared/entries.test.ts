/*
 * Checks that a stored value survives being edited as text, and that edits keyed by dotted paths
 * can be put into a nested record and found again by comparing.
 */
import { expect, it } from "vitest";
import { valueAt } from "../../kit/field-paths";
import { changesBetween, withChanges } from "./changes";
import { asKindOf, asText } from "./value-kinds";

// The stored value decides how the text is read back: a list splits at commas and line breaks,
// while text that doesn't parse to the stored kind, like "[1]" for a record, stays text.
it.each([
  ["a text", "Mother", " Aunt ", "Mother", "Aunt"],
  ["a list", ["Mother", "Brother"], "Mother, Brother\nSister", "Mother\nBrother", ["Mother", "Brother", "Sister"]],
  ["an emptied list", ["Mother"], " ", "Mother", []],
  ["a list of records", [{ a: 1 }], '[{"a":2}]', '[\n  {\n    "a": 1\n  }\n]', [{ a: 2 }]],
  ["a list of records in words", [{ a: 1 }], "two people", '[\n  {\n    "a": 1\n  }\n]', "two people"],
  ["a record", { a: 1 }, '{"b":2}', '{\n  "a": 1\n}', { b: 2 }],
  ["a record that became a list", { a: 1 }, "[1]", '{\n  "a": 1\n}', "[1]"],
  ["a number", 3, "4", "3", "4"],
  ["nothing", null, "new", "", "new"],
])("%s is edited as text and goes back into its kind", (_, stored, edited, shown, kept) => {
  expect([asText(stored), asKindOf(stored, edited)]).toEqual([shown, kept]);
});

it("a change reaches its place in the record and nothing else", () => {
  const record = { name: "Mira", profile: { lore: { species: "elf", powers: { a: 1 } } } };
  // The record has no `identity` yet, so the second path must create it.
  const changes = new Map<string, unknown>([
    ["profile.lore.powers", { b: 2 }],
    ["profile.identity.age", "31"],
  ]);
  const changed = withChanges(record, changes);
  expect(changed).toEqual({
    name: "Mira",
    profile: { lore: { species: "elf", powers: { b: 2 } }, identity: { age: "31" } },
  });
  // The comparison descends to single fields: `powers` was replaced whole, yet only `powers.b` is
  // reported, and the dropped `powers.a` gets no entry.
  expect([...changesBetween(record, changed)]).toEqual([
    ["profile.lore.powers.b", 2],
    ["profile.identity.age", "31"],
  ]);
  expect(changesBetween(changed, changed).size).toBe(0);
  // The account returns a record's fields in another order.
  expect(changesBetween({ pairs: [{ a: "x", b: "y" }] }, { pairs: [{ b: "y", a: "x" }] }).size).toBe(0);
  expect([valueAt(changed, "profile.lore.species"), valueAt(changed, "name.length.x")]).toEqual(["elf", undefined]);
  // Writing through `__proto__` would reach the prototype that plain objects share, so a fresh
  // `{}` would show it.
  withChanges(record, new Map([["__proto__.polluted", true]]));
  expect(valueAt({}, "polluted")).toBeUndefined();
});
