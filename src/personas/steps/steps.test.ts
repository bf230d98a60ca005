/*
 * Checks the plain functions behind the steps, which need no page: how traits and tags are split
 * and compared, which step an address leads to, and what the review lists. Each case gives a small
 * input and the full result, so order and spelling count too.
 */
import { describe, expect, it } from "vitest";
import { addTrait, exactTraits, toggleTrait, traitChoices, traitsFrom } from "../../creators/shared/traits";
import { reviewOf } from "../creator/review";
import { routeOf } from "../creator/routes";
import { addTag, tagsFrom } from "./tags";

describe("traits and tags", () => {
  it("are the same in any letter case", () => {
    // Semicolons, commas and line breaks part the traits. A repeat keeps the first one's place but
    // takes the later spelling.
    expect(traitsFrom("Kind; calm,\n KIND,Brave")).toEqual(["KIND", "calm", "Brave"]);
    // Here only exact repeats go, after trimming, so both spellings stay.
    expect(exactTraits(["Kind", "Kind", " kind", ""])).toEqual(["Kind", "kind"]);
    expect(toggleTrait(["Kind", "kind"], "Kind")).toEqual(["kind"]);
    // A typed trait takes the spelling of the preset it matches, so "KIND" finds "Kind" already
    // there.
    expect(addTrait(addTrait([], ["Kind"], "kind"), ["Kind"], "KIND")).toEqual(["Kind"]);
    expect(traitChoices(["Kind"], ["kind", "Brave"])).toEqual(["Kind", "Brave"]);
  });

  it("tags are short, few and unique", () => {
    // Ten tags remain, as reading stored tags doesn't apply the limit of eight.
    expect(tagsFrom(["a", " A ", "b", "", ..."cdefghij"])).toEqual(["A", "b", ..."cdefghij"]);
    const tags = ["mage"];
    expect(addTag(tags, " old   friend ")).toEqual(["mage", "old friend"]);
    expect([addTag(tags, "Mage"), addTag(tags, "  ")]).toEqual([tags, tags]);
  });
});

// A number past the end leads to the last step, but a negative one leads nowhere.
it.each([
  ["#simple/7", { mode: "simple", step: 2 }],
  ["#advanced/9", { mode: "advanced", step: 6 }],
  ["#advanced/01", { mode: "advanced", step: 1 }],
  ["#simple/-1", null],
  ["#create", null],
  ["", null],
])("the address %j leads to %j", (hash, route) => expect(routeOf(hash)).toEqual(route));

it("the review shows everything that is filled in, as text", () => {
  // The first three sections are there even when empty.
  expect(reviewOf({ name: "Mira" })).toEqual([
    { title: "Basic Info", step: 0, rows: [{ label: "Name", text: "Mira" }] },
    { title: "Appearance", step: 1, rows: [] },
    { title: "Personality & Background", step: 2, rows: [] },
  ]);
  // Only the simple steps ask for a role.
  expect(reviewOf({ role: "companion" })[0]?.rows).toEqual([
    { label: "Role / Archetype", text: "Companion", at: { mode: "simple", step: 0 } },
  ]);
  // Empty texts and null give no row, and the sections follow their step, not the order here.
  const profile = {
    homeland: { isReal: false, kin: [{ name: "Ana" }, { name: "Rui", gifts: ["sight", "song"] }] },
    life_history: { losses: "", secrets: "One", marks: { left_arm: "scar" } },
    lore: { species: null },
  };
  // The role belongs to the first three sections, which are cut off. People in a list are numbered
  // from 1, while a list of words becomes one row.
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
