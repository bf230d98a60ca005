import { textOf, textsOf, wordOf } from "../../kit/read";
import type { FormValues } from "../app/app-types";
import { personName } from "../model/names";
import type { BibleEntry, RpData } from "../model/story-data";

/** A memory as its editor shows it, and back. People are kept by id or by name, and written by name. */

/** Where a memory keeps each text that its editor asks for, and what is shown while there is none. */
const TEXTS = {
  when: ["story_when", ""],
  where: ["story_where", ""],
  memoryType: ["memory_type", "Other"],
  importance: ["importance", "Normal"],
  emotion: ["emotional_weight", "Unspecified"],
} as const;
const PEOPLE = { whoRemembers: "whoRemembers", whoInvolved: "participants" } as const;

/** A field of the editor that isn't kept doesn't compile. */
export type MemoryField = "title" | "text" | keyof typeof TEXTS | keyof typeof PEOPLE;

const mapped = <Row, Value>(table: Readonly<Record<string, Row>>, take: (row: Row, field: string) => [string, Value]) =>
  Object.fromEntries(Object.entries(table).map(([field, row]) => take(row, field)));

export function formOfMemory(data: RpData, row: Partial<BibleEntry>): FormValues {
  const names = (people: unknown) =>
    textsOf(people)
      .map((person) => personName(data, person) ?? person)
      .join(", ");
  return {
    title: row.title ?? "",
    text: row.text ?? "",
    ...mapped(PEOPLE, (kept, field) => [field, names(row[kept])]),
    ...mapped(TEXTS, ([kept, none], field) => [field, textOf(row[kept]) || none]),
  };
}

/** What the member has written is theirs from then on. */
export const memoryOfForm = (
  data: RpData,
  row: Partial<BibleEntry> & { id: string },
  form: FormValues,
): BibleEntry => ({
  ...row,
  title: form.title ?? "",
  text: form.text ?? "",
  source: "manual",
  archived: row.archived ?? false,
  ...mapped(PEOPLE, (kept, field) => [kept, people(data, row[kept], form[field])]),
  lockedFields: row.lockedFields ?? [],
  isPrivate: row.isPrivate === true,
  ...mapped(TEXTS, ([kept, none], field) => [kept, form[field] === "Unspecified" ? "" : (form[field] ?? none)]),
});

/** Whoever was kept by id stays known by it. */
function people(data: RpData, before: unknown, typed = ""): string[] {
  const known = new Map(textsOf(before).map((person) => [personName(data, person) ?? person, person]));
  return typed
    .split(",")
    .map((name) => wordOf(name).trim())
    .filter(Boolean)
    .map((name) => known.get(name) ?? name);
}
