/*
 * Pins down the small pure functions behind the steps: value conversion, traits and tags,
 * addresses and the review. Nothing is drawn or stored here, so each test passes plain values in
 * and compares what comes back. The two tables run one test per row.
 */
import { describe, expect, it } from "vitest";
import { reviewOf } from "../creator/review";
import { routeOf } from "../creator/routes";
import { addTag, tagsFrom } from "./tags";
import { addTrait, exactTraits, toggleTrait, traitChoices, traitsFrom } from "./traits";
import { asKindOf, asText } from "./value-kinds";

// Each row gives the stored value, the text typed over it, the text first shown and the value
// kept. The stored value decides the kind: a list splits the typed text at commas and line breaks,
// and an emptied list stays a list. Text that doesn't parse into the stored kind is kept as text,
// such as "[1]" typed over a record.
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

describe("traits and tags", () => {
  it("are the same in any letter case", () => {
    // The later spelling wins but keeps the earlier position, so "KIND" comes first.
    expect(traitsFrom("Kind; calm,\n KIND,Brave")).toEqual(["KIND", "calm", "Brave"]);
    expect(exactTraits(["Kind", "Kind", " kind", ""])).toEqual(["Kind", "kind"]);
    // Removal matches the exact spelling, otherwise "kind" would go too.
    expect(toggleTrait(["Kind", "kind"], "Kind")).toEqual(["kind"]);
    // A typed trait takes the spelling of the known choice, so the second call finds "Kind"
    // already held.
    expect(addTrait(addTrait([], ["Kind"], "kind"), ["Kind"], "KIND")).toEqual(["Kind"]);
    expect(traitChoices(["Kind"], ["kind", "Brave"])).toEqual(["Kind", "Brave"]);
  });

  it("tags are short, few and unique", () => {
    expect(tagsFrom(["a", " A ", "b", "", ..."cdefghij"])).toEqual(["A", "b", ..."cdefgh"]);
    const tags = ["mage"];
    expect(addTag(tags, " old   friend ")).toEqual(["mage", "old friend"]);
    expect([addTag(tags, "Mage"), addTag(tags, "  ")]).toEqual([tags, tags]);
  });
});

// The number is the step itself, counted from zero. One past the end falls back to the mode's last
// step, so 7 gives 2 in simple mode, but a negative one is no route at all.
it.each([
  ["#simple/7", { mode: "simple", step: 2 }],
  ["#advanced/9", { mode: "advanced", step: 6 }],
  ["#advanced/01", { mode: "advanced", step: 1 }],
  ["#simple/-1", null],
  ["#create", null],
  ["", null],
])("the address %j leads to %j", (hash, route) => expect(routeOf(hash)).toEqual(route));

it("the review shows what there is, in words", () => {
  expect(reviewOf({ name: "Mira" })).toEqual([
    { title: "Basic Info", step: 0, rows: [{ label: "Name", text: "Mira" }] },
    { title: "Appearance", step: 1, rows: [] },
    { title: "Personality & Background", step: 2, rows: [] },
  ]);
  const profile = {
    homeland: { isReal: false, kin: [{ name: "Ana" }, { name: "Rui", gifts: ["sight", "song"] }] },
    life_history: { losses: "", secrets: "One", marks: { left_arm: "scar" } },
    lore: { species: null },
  };
  // The slice skips the three sections that appear even without rows. The others follow the order
  // of the steps, not of the profile, and one without filled values, such as `lore`, is left out.
  // False counts as a value and reads "No".
  expect(reviewOf({ role: "self_insert", profile }).slice(3)).toEqual([
    {
      title: "Life History",
      step: 3,
      rows: [
        { label: "Secrets", text: "One" },
        { label: "Marks · Left Arm", text: "scar" },
      ],
    },
    {
      title: "Homeland",
      step: 5,
      rows: [
        { label: "Is Real", text: "No" },
        { label: "Kin 1 · Name", text: "Ana" },
        { label: "Kin 2 · Name", text: "Rui" },
        { label: "Kin 2 · Gifts", text: "sight, song" },
      ],
    },
  ]);
});
