/*
 * Flattens a nested record into labelled lines of text. The two functions call each other, so each
 * level of nesting adds its name to the label, and empty values leave no row.
 */
import { labelFromKey } from "../../kit/label-from-key";
import { isRecord } from "../../kit/read";

/** One fact of a record as text, for a review of what was entered. */
export interface RecordRow {
  label: string;
  text: string;
}

export const rowsOf = (group: unknown, prefix = ""): RecordRow[] =>
  isRecord(group) ? Object.entries(group).flatMap(([key, value]) => rowsOfField(labelFromKey(key), value, prefix)) : [];

function rowsOfField(name: string, value: unknown, prefix: string): RecordRow[] {
  const label = prefix ? `${prefix} · ${name}` : name;
  if (value === null || value === undefined || value === "") return [];
  if (isRecord(value)) return rowsOf(value, label);
  if (!Array.isArray(value))
    return [{ label, text: typeof value === "boolean" ? (value ? "Yes" : "No") : String(value) }];
  if (value.length === 0) return [];
  if (!value.some(isRecord)) return [{ label, text: value.join(", ") }];
  // Records at index 0 and 1 under the label `Cast` give rows that start with `Cast 1 · ` and
  // `Cast 2 · `. A plain item gets its number in the name instead, since `rowsOfField` puts the
  // prefix before it.
  return value.flatMap((item, at) =>
    isRecord(item) ? rowsOf(item, `${label} ${at + 1}`) : rowsOfField(`${name} ${at + 1}`, item, prefix),
  );
}
