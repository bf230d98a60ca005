import { sameJson } from "../../kit/json";
import { type Fields, isRecord, recordOf, wordOf } from "../../kit/read";

/**
 * Lays the changes that the member made since `base` over what is stored now. Whatever the member left alone stays as
 * the story has it; where both changed the same text, the member's words win. Lists go row by row.
 */
export function rebase<Value>(base: Value, mine: Value, theirs: Value): Value {
  return merged(base, mine, theirs) as Value;
}

function merged(base: unknown, mine: unknown, theirs: unknown): unknown {
  if (sameJson(base, mine)) return theirs;
  if (sameJson(base, theirs)) return mine;
  if (isRecord(mine) && isRecord(theirs)) return mergedFields(recordOf(base), mine, theirs);
  if (areRows(mine) && areRows(theirs)) return mergedRows(areRows(base) ? base : [], mine, theirs);
  return mine;
}

function mergedFields(base: Fields, mine: Fields, theirs: Fields): Fields {
  const names = new Set([...Object.keys(theirs), ...Object.keys(mine)]);
  const fields = [...names].map((name) => [name, merged(base[name], mine[name], theirs[name])] as const);
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
}

export type Row = Fields & { id: string };

const areRows = (value: unknown): value is Row[] =>
  Array.isArray(value) && value.every((row) => isRecord(row) && wordOf(row.id) !== "");

const byId = (rows: readonly Row[]): Map<string, Row> => new Map(rows.map((row) => [row.id, row]));

function mergedRows(base: Row[], mine: Row[], theirs: Row[]): Row[] {
  const [before, now] = [byId(base), byId(theirs)];
  const rows = mine.flatMap((row) => {
    const [was, is] = [before.get(row.id), now.get(row.id)];
    if (is) return [merged(was, row, is) as Row];
    return was && sameJson(was, row) ? [] : [row];
  });
  // What the story has added meanwhile keeps its place behind the row that it follows.
  const listed = new Set(rows.map(({ id }) => id));
  theirs.forEach((row, place) => {
    if (before.has(row.id) || listed.has(row.id)) return;
    const neighbour = theirs.slice(0, place).findLast(({ id }) => listed.has(id));
    rows.splice(neighbour ? rows.findIndex(({ id }) => id === neighbour.id) + 1 : 0, 0, row);
    listed.add(row.id);
  });
  return rows;
}

/** The same for a text that is a list, one item a line. */
export function rebaseLines(base: string, mine: string, theirs: string): string {
  const rows = (text: string) => linesOf(text).map((line) => ({ id: `line ${line}`, line }));
  return mine === base
    ? theirs
    : rebase(rows(base), rows(mine), rows(theirs))
        .map(({ line }) => line)
        .join("\n");
}

export const linesOf = (text: string): string[] => text.split("\n").filter((line) => line !== "");
