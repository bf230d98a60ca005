/*
 * Compares the fields that the steps ask for with the whole sheet, and their labels with the
 * icons.
 */
import { expect, it } from "vitest";
import { fieldIconKey } from "../../chrome/icons/field-icons";
import { PERSON_SHEET } from "../shared/person-sheet";
import { CHARACTER_FIELDS, type CharacterStep, factName, fieldsOf } from "./fields";

const ASKED = (Object.keys(CHARACTER_FIELDS) as CharacterStep[]).flatMap(fieldsOf);

it("every fact of the sheet is asked for once", () => {
  const sheet = Object.entries(PERSON_SHEET).flatMap(([group, keys]) =>
    Object.keys(keys).map((key) => factName({ group, key })),
  );
  const asked = ASKED.map(factName);
  // Sorted lists keep duplicates, so a fact asked for in two sections fails here, just like a
  // missing one.
  expect(asked.sort()).toEqual(sheet.sort());
});

it("every field of the sheet has an icon, except the one that was never drawn", () => {
  const labels = [...ASKED.map(({ label }) => label), ...Object.values(PERSON_SHEET).flatMap(Object.values)];
  // Equality also fails once the exception has an icon.
  expect(new Set(labels.filter((label) => fieldIconKey(label) === null))).toEqual(new Set(["Immutable Facts"]));
});
