import { looseTextOf, textOf, textsOf } from "../../kit/read";
import type { FormValues } from "../app/app-types";
import { personName } from "../model/names";
import type { BibleEntry, RpData } from "../model/story-data";

/** Turns a memory into the values of its form, and back. People are stored by id or by name; the form shows names. */

/** For each text in the form: the field in which a memory stores it, and what the form shows while that is empty. */
const TEXTS = {
  when: ["story_when", ""],
  where: ["story_where", ""],
  memoryType: ["memory_type", "Other"],
  importance: ["importance", "Normal"],
  emotion: ["emotional_weight", "Unspecified"],
} as const;
const PEOPLE = { whoRemembers: "whoRemembers", whoInvolved: "participants" } as const;

/** The names of the form's fields. TypeScript reports one that isn't stored. */
export type MemoryField = "title" | "text" | keyof typeof TEXTS | keyof typeof PEOPLE;

const mapTable = <Row, Value>(
  table: Readonly<Record<string, Row>>,
  take: (row: Row, field: string) => [string, Value],
) => Object.fromEntries(Object.entries(table).map(([field, row]) => take(row, field)));

export function memoryToForm(data: RpData, row: Partial<BibleEntry>): FormValues {
  const names = (people: unknown) =>
    textsOf(people)
      .map((person) => personName(data, person) ?? person)
      .join(", ");
  return {
    title: row.title ?? "",
    text: row.text ?? "",
    ...mapTable(PEOPLE, (kept, field) => [field, names(row[kept])]),
    ...mapTable(TEXTS, ([kept, none], field) => [field, textOf(row[kept]) || none]),
  };
}

/** The memory as the form has it. From then on it counts as written by the member. */
export const memoryFromForm = (
  data: RpData,
  row: Partial<BibleEntry> & { id: string },
  form: FormValues,
): BibleEntry => ({
  ...row,
  title: form.title ?? "",
  text: form.text ?? "",
  source: "manual",
  archived: row.archived ?? false,
  ...mapTable(PEOPLE, (kept, field) => [kept, people(data, row[kept], form[field])]),
  lockedFields: row.lockedFields ?? [],
  isPrivate: row.isPrivate === true,
  ...mapTable(TEXTS, ([kept, none], field) => [kept, form[field] === "Unspecified" ? "" : (form[field] ?? none)]),
});

/** The people in the form. Those who were stored by their id keep it. */
function people(data: RpData, before: unknown, typed = ""): string[] {
  const known = new Map(textsOf(before).map((person) => [personName(data, person) ?? person, person]));
  return typed
    .split(",")
    .map((name) => looseTextOf(name).trim())
    .filter(Boolean)
    .map((name) => known.get(name) ?? name);
}
