/*
 * Checks the rules between an answer of the service and the ticks that the member sees. They cover
 * which facts a step may ask for, which answers are refused, and which suggestions are ticked,
 * unticked or left out.
 */
import { readFileSync } from "node:fs";
import { expect, it, test } from "vitest";
import { readResearch } from "../../../service/research";
import { researchableFacts } from "./scope";
import { checkScope } from "./stage";
import { beginReview, suggestable, withLatestValues, withPermission, withTick } from "./suggestions";

/**
 * A confirmation that passes. The rows below each spoil one thing about it or add fields that
 * don't belong.
 */
const answer = { scope_applied: true, scope_version: "stage-research-v1", processed_fields: ["identity.age"] };
const fields = (identity: unknown) => ({ ...answer, fields: { identity } });

it("the service's list of facts that each step may research matches the pages", () => {
  // The path is relative, so the tests have to run from the project's root.
  const { steps } = JSON.parse(readFileSync("public/creators/character/stage-scopes.json", "utf8"));
  for (const [step, { fields, count }] of Object.entries<{ fields: string[]; count: number }>(steps)) {
    // The order has to match too. The count is a separate number in the JSON file and must be kept
    // in step with its list.
    expect(researchableFacts(step as Parameters<typeof researchableFacts>[0])).toEqual(fields);
    expect(fields).toHaveLength(count);
  }
});

test.each([
  ["a text for the confirmation", { ...answer, scope_applied: "true" }, "on its own yet"],
  ["another version", { ...answer, scope_version: "stage-research-v2" }, "on its own yet"],
  ["nothing looked for", { ...answer, processed_fields: [] }, "outside this stage"],
  [
    "something else looked for",
    { ...answer, processed_fields: ["identity.age", "lore.species"] },
    "outside this stage",
  ],
  ["another step's field", { ...answer, fields: { lore: { species: "Elf" } } }, "another stage"],
  ["a record in a field's place", fields({ age: { years: 30 } }), "another stage"],
])("an answer with %s is refused whole", (_, given, text) => {
  // One wrong fact is enough: "lore.species" fails the answer although "identity.age" beside it is
  // allowed.
  expect(() => checkScope(readResearch(given), ["identity.age", "identity.gender"])).toThrow(text);
});

it("an answer may also have the name, and empty fields of other steps", () => {
  // Neither the name nor the other two are on the allowed list. The birthday and the species pass
  // because they are empty, whereas the species "Elf" is refused above.
  const given = { ...fields({ age: "30", full_name: "Mira", birthday: "" }), lore: { species: [] } };
  expect(() => checkScope(readResearch(given), ["identity.age", "identity.gender"])).not.toThrow();
});

const found = (fact: string, value: unknown, ...sources: string[]) => ({ fact, value, sources });
const PAGE = "https://example.com/mira";
/**
 * Only the occupation meets all conditions. The others miss one each: the gender has no source,
 * the secret is private, and the pronouns are already written. Two tests share this review, so it
 * has to stay unchanged.
 */
const review = beginReview(
  {
    facts: [
      found("identity.occupation", "Pilot", PAGE),
      found("identity.gender", "Female"),
      found("life_history.secrets", "She can't swim.", PAGE),
      found("identity.pronouns", "she/her", PAGE),
    ],
    ...{ references: [], about: { name: "Mira", source: "" }, isSample: false },
  },
  { fields: { identity: { pronouns: "they/them" } } },
);

it("ticks suggestions that fill an empty field, have a source and aren't private", () => {
  expect([...review.ticked]).toEqual(["identity.occupation"]);
});

it("words that the member has written in the meantime aren't replaced, even with permission", () => {
  const written = { fields: { identity: { occupation: "Sailor", pronouns: "they/them" } } };
  const permitted = withTick(withPermission(review, true), "identity.pronouns", true);
  expect([...permitted.ticked]).toEqual(["identity.occupation", "identity.pronouns"]);
  // The occupation was empty when the review began and is now "Sailor", so its tick goes. The
  // pronouns are still the words that the member saw when permitting the replacement, so theirs
  // stays.
  expect([...withLatestValues(permitted, written).ticked]).toEqual(["identity.pronouns"]);
});

it("an age below 18 is never suggested", () => {
  // Digits and words both count. "1000 years" must stay, which it wouldn't if just the first two
  // digits were read as an age of 10.
  const ages = ["17", "16yrs", "a minor", "aged 16", "Teen", "18", "1000 years", "adult"];
  const left = ages.flatMap((age) => suggestable([found("identity.age", age)]));
  expect(left.map(({ value }) => value)).toEqual(["18", "1000 years", "adult"]);
});
