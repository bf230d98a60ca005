import { textOf, textsOf, wordOf } from "../../kit/read";
import type { FormValues } from "../app/app-types";
import { CLASSIFICATIONS } from "../model/knowledge";
import { personName } from "../model/names";
import type { BibleEntry, RpData } from "../model/story-data";
import type { RecordKind } from "./story-records";

/** An entry as its editor shows it, and back. People are kept by id or by name, and written by name. */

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
    whoRemembers: names(row.whoRemembers),
    whoInvolved: names(row.participants),
    when: textOf(row.story_when),
    where: textOf(row.story_where),
    memoryType: textOf(row.memory_type) || "Other",
    importance: textOf(row.importance) || "Normal",
    emotion: textOf(row.emotional_weight) || "Unspecified",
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
    whoRemembers: people(data, row.whoRemembers, form.whoRemembers),
    participants: people(data, row.participants, form.whoInvolved),
    lockedFields: row.lockedFields ?? [],
    isPrivate: row.isPrivate === true,
    story_when: form.when ?? "",
    story_where: form.where ?? "",
    memory_type: form.memoryType ?? "Other",
    importance: form.importance ?? "Normal",
    emotional_weight: form.emotion === "Unspecified" ? "" : (form.emotion ?? ""),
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
