import { textOf, textsOf, wordOf } from "../../kit/read";
import type { FormValues } from "../app/app-types";
import { CLASSIFICATIONS } from "../model/knowledge";
import { personName } from "../model/names";
import type { BibleEntry, RpData } from "../model/story-data";
import type { RecordKind } from "./story-records";

/** An entry as its editor shows it, and back. People are kept by id or by name, and written by name. */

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
export type MemoryField = keyof typeof TEXTS | keyof typeof PEOPLE;

const mapped = <Row, Value>(table: Readonly<Record<string, Row>>, take: (row: Row, field: string) => [string, Value]) =>
  Object.fromEntries(Object.entries(table).map(([field, row]) => take(row, field)));

export function formOfEntry(data: RpData, kind: RecordKind, row: Partial<BibleEntry> = {}): FormValues {
  const basics = { title: row.title ?? "", text: row.text ?? "" };
  if (kind === "knowledge") return { ...basics, classification: classificationOf(row) };
  if (kind !== "memories") return basics;
  const names = (people: unknown) =>
    textsOf(people)
      .map((person) => personName(data, person) ?? person)
      .join(", ");
  return {
    ...basics,
    ...mapped(PEOPLE, (kept, field) => [field, names(row[kept])]),
    ...mapped(TEXTS, ([kept, none], field) => [field, textOf(row[kept]) || none]),
  };
}

function classificationOf(row: Partial<BibleEntry>): string {
  const stored = CLASSIFICATIONS.find(([, kind, category]) => category === row._category || kind === row.kind);
  return textOf(row.classification) || (stored?.[0] ?? "Theory");
}

/** What the member has written is theirs from then on. */
export function entryOfForm(
  data: RpData,
  kind: RecordKind,
  row: Partial<BibleEntry> & { id: string },
  form: FormValues,
): BibleEntry {
  const entry: BibleEntry = {
    ...row,
    title: form.title ?? "",
    text: form.text ?? "",
    source: "manual",
    archived: row.archived ?? false,
  };
  if (kind === "knowledge") return { ...entry, ...filed(form.classification) };
  if (kind !== "memories") return entry;
  return {
    ...entry,
    ...mapped(PEOPLE, (kept, field) => [kept, people(data, row[kept], form[field])]),
    lockedFields: row.lockedFields ?? [],
    isPrivate: row.isPrivate === true,
    ...mapped(TEXTS, ([kept, none], field) => [kept, form[field] === "Unspecified" ? "" : (form[field] ?? none)]),
  };
}

/** A theory that turns out to be a fact moves to the stored list of facts. */
function filed(classification = "Theory"): Partial<BibleEntry> {
  const [label, kind, _category] = CLASSIFICATIONS.find(([each]) => each === classification) ?? [];
  return label ? { classification: label, kind, _category } : { classification };
}

/** Whoever was kept by id stays known by it. */
function people(data: RpData, before: unknown, typed = ""): string[] {
  const known = new Map(textsOf(before).map((person) => [personName(data, person) ?? person, person]));
  return typed
    .split(",")
    .map((name) => wordOf(name).trim())
    .filter(Boolean)
    .map((name) => known.get(name) ?? name);
}
