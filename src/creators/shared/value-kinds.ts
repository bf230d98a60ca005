import { isRecord, parseJson } from "../../kit/read";

/**
 * Facts are edited as text, but some creations store them as lists or records. What was typed is converted back to the
 * kind of value that it replaces.
 */
export function asText(value: unknown, betweenItems = "\n"): string {
  if (value === null || value === undefined) return "";
  if (Array.isArray(value) && value.every((item) => typeof item === "string" || typeof item === "number")) {
    return value.join(betweenItems);
  }
  return typeof value === "object" ? JSON.stringify(value, null, 2) : String(value);
}

/** One item a line, so that an item can contain commas. */
export const itemsIn = (lines: string): string[] => lines.split("\n").flatMap((line) => line.trim() || []);

export function asKindOf(before: unknown, edited: string): unknown {
  const text = edited.trim();
  if (Array.isArray(before)) {
    if (!before.some(isRecord)) return text.split(/[\n\r]+|,\s*/).flatMap((piece) => piece.trim() || []);
    const list = parseJson(text);
    return Array.isArray(list) ? list : text;
  }
  if (!isRecord(before)) return text;
  const record = parseJson(text);
  return isRecord(record) ? record : text;
}
