import type { Row } from "../../shared/step-cards";
import { CHARACTER_FIELDS, type CharacterStep, factName, fieldsOf } from "../fields";

/** The facts of a step that can be researched, in the order in which they are requested and suggested. */
export function researchableFacts(step: CharacterStep): readonly string[] {
  const facts = fieldsOf(step).map(factName);
  const order = OWN_ORDER[step] ?? [];
  return [...order, ...facts.filter((fact) => !order.includes(fact) && !NOT_RESEARCHED.has(fact))];
}

/** The description isn't part of the sheet: drafts keep it beside `fields`. */
export const DESCRIPTION = "public_description";

/** The path of the fact in a draft. */
export const draftPath = (fact: string): string => (fact === DESCRIPTION ? "description" : `fields.${fact}`);

/** The form's row for every fact of the sheet. */
export const SHEET: ReadonlyMap<string, Row> = new Map(
  Object.values(CHARACTER_FIELDS)
    .flatMap((sections) => Object.values(sections).flat())
    .map((row) => [factName(row), row]),
);

/** Research searches by the name, so it never suggests one. */
const NOT_RESEARCHED = new Set(["identity.full_name"]);

/** The facts that come first, for steps where research needs another order than the form. */
const OWN_ORDER: Partial<Record<CharacterStep, readonly string[]>> = {
  identity: [
    DESCRIPTION,
    ...["aliases", "age", "birthday", "birthplace", "nationality", "languages", "gender", "pronouns", "sexuality"].map(
      (key) => factName({ group: "identity", key }),
    ),
  ],
  lore: ["species", "supernatural_status", "powers", "power_limits", "weaknesses"].map((key) =>
    factName({ group: "lore", key }),
  ),
};
