import type { Row } from "../../shared/step-cards";
import { CHARACTER_FIELDS, type CharacterStep, factOf, fieldsOf } from "../fields";

/** What can be researched of a step, in the order in which it is asked for and suggested. */
export function researchedIn(step: CharacterStep): readonly string[] {
  const facts = fieldsOf(step).map(factOf);
  const order = OWN_ORDER[step] ?? [];
  return [...order, ...facts.filter((fact) => !order.includes(fact) && !NOT_RESEARCHED.has(fact))];
}

/** How a character is described stands beside its sheet. */
export const DESCRIPTION = "public_description";

/** Where a draft has the fact. */
export const placeOf = (fact: string): string => (fact === DESCRIPTION ? "description" : `fields.${fact}`);

/** How every fact of the sheet is asked for. */
export const SHEET: ReadonlyMap<string, Row> = new Map(
  Object.values(CHARACTER_FIELDS)
    .flatMap((sections) => Object.values(sections).flat())
    .map((row) => [factOf(row), row]),
);

/** The name is what research goes by. */
const NOT_RESEARCHED = new Set(["identity.full_name"]);

/** What comes first where the form asks in another order. */
const OWN_ORDER: Partial<Record<CharacterStep, readonly string[]>> = {
  identity: [
    DESCRIPTION,
    ...["aliases", "age", "birthday", "birthplace", "nationality", "languages", "gender", "pronouns", "sexuality"].map(
      (key) => factOf({ group: "identity", key }),
    ),
  ],
  lore: ["species", "supernatural_status", "powers", "power_limits", "weaknesses"].map((key) =>
    factOf({ group: "lore", key }),
  ),
};
