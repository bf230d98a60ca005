import type { BibleEntry, RpData } from "../model/story-data";

/** A list of records that share one editor: `memories`, `knowledge`, or `bible-` with the place of a category. */
export type RecordKind = string;

/** The list itself, not a copy; an unknown kind has none. */
export function listOfKind(data: RpData, kind: RecordKind): BibleEntry[] {
  if (kind === "memories") return data.memories;
  if (kind === "knowledge") return data.knowledge;
  return data.bible[kind.slice("bible-".length)] ?? [];
}

/** Puts the record in the place of the one with its id, else at the end. */
export function putRecord<Row extends { id: string }>(rows: Row[], record: Row): void {
  const place = rows.findIndex(({ id }) => id === record.id);
  if (place < 0) rows.push(record);
  else rows[place] = record;
}

export function dropRecord(rows: { id: string }[], id: string): void {
  const place = rows.findIndex((row) => row.id === id);
  if (place >= 0) rows.splice(place, 1);
}
