/*
 * Checks the two functions behind the review page: the rows that a character gives, and the faults
 * that keep it from being saved.
 */
import { expect, it } from "vitest";
import { faultsOf, reviewCards } from "./review";

it("shows what is filled in, shortens what is long, and covers secrets", () => {
  // The blank age and the empty list give no row. The long texts lie on both sides of the limit:
  // 166 characters are cut to 165 and an ellipsis, while 165 stay whole.
  const character = {
    title: "Mira",
    fields: {
      identity: { aliases: ["The Keeper", "M."], age: " ", languages: [] },
      life_history: { secrets: "She sank the ferry." },
      continuity: { must_never_happen: "x".repeat(166) },
      lore: { magic_system_notes: "y".repeat(165) },
    },
  };
  const rows = (showsSecrets: boolean) =>
    reviewCards(character, showsSecrets).flatMap((card) => card.rows.map(({ label, text }) => `${label}: ${text}`));
  // The order is that of the steps, not of the object: lore comes before continuity, though it is
  // written after it above.
  expect(rows(false)).toEqual([
    "Character Name: Mira",
    "Aliases: The Keeper, M.",
    "Secrets: Private · hidden until revealed",
    `Magic System: ${"y".repeat(165)}`,
    `Must Never Happen: ${"x".repeat(165)}…`,
  ]);
  expect(rows(true)).toContain("Secrets: She sank the ferry.");
});

// A rating has to match exactly, so `sfw` counts as none. Ages are free text: “17 yrs” is a fault,
// while “120 years” has to be read as 120, not as 12.
it.each([
  [{}, ["Character Name is required.", "Choose an SFW or NSFW rating in Basic Information."]],
  [{ title: "M", content_rating: "sfw" }, ["Choose an SFW or NSFW rating in Basic Information."]],
  [
    { title: "M", content_rating: "SFW", fields: { identity: { age: "17 yrs" } } },
    ["Characters must be adults (18+)."],
  ],
  [{ title: "M", content_rating: "NSFW", fields: { identity: { age: "120 years" } } }, []],
])("the faults of %j are %j", (character, faults) => {
  expect(faultsOf(character)).toEqual(faults);
});
