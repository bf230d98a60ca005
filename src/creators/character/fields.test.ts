import { expect, it } from "vitest";
import { PERSON_SHEET } from "../shared/person-sheet";
import { CHARACTER_FIELDS, type CharacterStep, factOf, fieldsOf } from "./fields";

it("every fact of the sheet is asked for once", () => {
  const sheet = Object.entries(PERSON_SHEET).flatMap(([group, keys]) =>
    Object.keys(keys).map((key) => factOf({ group, key })),
  );
  const asked = (Object.keys(CHARACTER_FIELDS) as CharacterStep[]).flatMap(fieldsOf).map(factOf);
  expect(asked.sort()).toEqual(sheet.sort());
  expect(asked).toHaveLength(109);
});
