import { type Fields, textOf } from "../../kit/read";
import { readEntry, rowsIn, storedEntry, withIds } from "./rows";
import type { StoredField } from "./stored-field";
import type { BibleEntry } from "./story-data";

/** The stored lists, in the order in which their rows are shown. */
const LISTS = ["facts", "beliefs", "suspicions", "theories", "open_questions"] as const;
export type KnowledgeCategory = (typeof LISTS)[number];

/** The kinds of knowledge: the name that members see, the stored `kind`, and the list in which it is stored. */
export const CLASSIFICATIONS: readonly (readonly [label: string, kind: string, category: KnowledgeCategory])[] = [
  ["Fact", "known_information", "facts"],
  ["Character belief", "character_belief", "beliefs"],
  ["Suspicion", "character_suspicion", "suspicions"],
  ["Open question", "open_question", "open_questions"],
  ["Theory", "theory", "theories"],
];

export interface KnowledgeEntry extends BibleEntry {
  kind?: string;
  _category?: KnowledgeCategory;
  classification?: string;
  revision?: string;
}

/** The screens show all stored lists as one. */
export const knowledgeEntries: StoredField<KnowledgeEntry[]> = {
  read: (knowledge) => rowsOf(knowledge).map(readEntry),
  write(knowledge, { value }) {
    const stored = new Map(rowsOf(knowledge).map((row) => [row.id, row]));
    const rows = value.map((row) => withCategory(row, row._category));
    const listed = LISTS.map((list) => [
      list,
      rows.filter(({ _category }) => _category === list).map((row) => storedEntry(row, stored.get(row.id))),
    ]);
    return { ...knowledge, ...Object.fromEntries(listed) };
  },
};

const rowsOf = (knowledge: Fields) =>
  withIds(LISTS.flatMap((list) => rowsIn(knowledge[list]).map((row) => withCategory(row, list))));

const classificationOf = (kind: unknown) => CLASSIFICATIONS.find((each) => each[1] === kind);

/** The list for a row of this kind. Other kinds, such as research, are stored with the theories. */
export const categoryOf = (kind: unknown): KnowledgeCategory => classificationOf(kind)?.[2] ?? "theories";

/** Adds the list and the name of its kind to a row. It stays in the list that it came from, whatever its `kind` is. */
export function withCategory<Row extends Fields>(row: Row, _category = categoryOf(row.kind)) {
  const known = classificationOf(row.kind);
  const [listed] = CLASSIFICATIONS.find((each) => each[2] === _category) ?? [];
  return { ...row, classification: known?.[0] ?? (textOf(row.classification) || listed), _category };
}
