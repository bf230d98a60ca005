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

type Row = Fields & { id: string };

const areRows = (value: unknown): value is Row[] =>
  Array.isArray(value) && value.every((row) => isRecord(row) && wordOf(row.id) !== "");

const byId = (rows: readonly Row[]): Map<string, Row> => new Map(rows.map((row) => [row.id, row]));

function mergedRows(base: Row[], mine: Row[], stored: Row[]): Row[] {
  const theirs = recognised(base, stored);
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

const KNOWN_BY_PLACE = /^[a-z]+-\d+\+*$/;

/**
 * Rows that were stored without an id are known by their place. The list may have moved since, so what such a row says
 * tells which one it is; one that says something new gets an id that no other row has.
 */
function recognised(base: Row[], stored: Row[]): Row[] {
  if (!stored.some(({ id }) => KNOWN_BY_PLACE.test(id))) return stored;
  const saying = (row: Row) => JSON.stringify({ ...row, id: "" });
  const idOf = new Map(base.filter(({ id }) => KNOWN_BY_PLACE.test(id)).map((row) => [saying(row), row.id]));
  const taken = new Set<string>();
  const claim = (id: string) => {
    let free = id;
    while (taken.has(free)) free += "+";
    taken.add(free);
    return free;
  };
  const claims = stored.map((row) => {
    const known = KNOWN_BY_PLACE.test(row.id) ? idOf.get(saying(row)) : row.id;
    return known !== undefined && !taken.has(known) ? claim(known) : null;
  });
  return stored.map((row, place) => ({ ...row, id: claims[place] ?? claim(row.id) }));
}
