import { sameJson } from "./json";
import { type Fields, isRecord, looseTextOf, recordOf } from "./read";

/**
 * A three-way merge: applies the member's changes since `base` to what is stored now. Whatever the member didn't change
 * stays as stored. If both sides changed the same text, the member's wins. Lists of records are merged by their ids,
 * which may be numbers, and lists of texts by their entries.
 */
export function rebase<Value>(base: Value, mine: Value, theirs: Value): Value {
  return merge(base, mine, theirs) as Value;
}

function merge(base: unknown, mine: unknown, theirs: unknown): unknown {
  if (sameJson(base, mine)) return theirs;
  if (sameJson(base, theirs)) return mine;
  if (isLeftEmpty(base, mine)) return theirs;
  if (isRecord(mine) && isRecord(theirs)) return eachField(merge, recordOf(base), mine, theirs);
  if (areTexts(mine) && areTexts(theirs)) return mergeTexts(areTexts(base) ? base : [], mine, theirs);
  if (areRows(mine) && areRows(theirs)) return mergeRows(areRows(base) ? base : [], mine, theirs);
  return mine;
}

/** Editors add an empty value for a field that the record lacks. That is no change by the member. */
export const isLeftEmpty = (base: unknown, mine: unknown): boolean =>
  base === undefined && (mine === "" || mine === false);

function eachField(compare: typeof merge, base: Fields, mine: Fields, theirs: Fields): Fields {
  const names = new Set([theirs, mine, base].flatMap(Object.keys));
  const fields = [...names].map((name) => [name, compare(base[name], mine[name], theirs[name])] as const);
  return Object.fromEntries(fields.filter(([, value]) => value !== undefined));
}

const areTexts = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((text) => typeof text === "string");

/** For lists of names, locks or links: keeps what either side has added, and drops what either side has removed. */
const mergeTexts = (base: string[], mine: string[], theirs: string[]): string[] => [
  ...theirs.filter((text) => mine.includes(text) || !base.includes(text)),
  ...mine.filter((text) => !base.includes(text) && !theirs.includes(text)),
];

export type Row = Fields & { id: string };

export const areRows = (value: unknown): value is Row[] =>
  Array.isArray(value) && value.every((row) => isRecord(row) && looseTextOf(row.id) !== "");

const idOf = (row: Row): string => looseTextOf(row.id);

const byId = (rows: readonly Row[]): Map<string, Row> => new Map(rows.map((row) => [idOf(row), row]));

function mergeRows(base: Row[], mine: Row[], theirs: Row[]): Row[] {
  const [before, now] = [byId(base), byId(theirs)];
  const rows = mine.flatMap((row) => {
    const [was, is] = [before.get(idOf(row)), now.get(idOf(row))];
    if (is) return [merge(was, row, is) as Row];
    return was && sameJson(was, row) ? [] : [row];
  });
  // A row that was added elsewhere keeps its place behind the row before it.
  const listed = new Set(rows.map(idOf));
  theirs.forEach((row, place) => {
    if (before.has(idOf(row)) || listed.has(idOf(row))) return;
    const neighbour = theirs.slice(0, place).findLast((each) => listed.has(idOf(each)));
    rows.splice(neighbour ? rows.findIndex((each) => idOf(each) === idOf(neighbour)) + 1 : 0, 0, row);
    listed.add(idOf(row));
  });
  return rows;
}

/** For a save whose answer was lost. Returns `base` with the changes of `sent` that have arrived, as `stored` shows. */
export const addArrived = <Value>(base: Value, sent: Value, stored: Value): Value =>
  withStored(base, sent, stored, arrivedFields) as Value;

/**
 * For a save that another device may have overwritten without having seen it. Returns what was saved, except where
 * `stored` is again as it was `before`.
 */
export const dropOverwritten = <Value>(saved: Value, before: Value, stored: Value): Value =>
  withStored(saved, before, stored, onlyUnchanged) as Value;

/**
 * Returns `base`, but with the value of `other` wherever `stored` has the same. `added` decides about rows that `base`
 * lacks.
 */
function withStored(base: unknown, other: unknown, stored: unknown, added: (row: Row, is: Row) => Row[]): unknown {
  if (sameJson(base, other)) return base;
  if (sameJson(other, stored)) return other;
  const compare = (...versions: [unknown, unknown, unknown]) => withStored(...versions, added);
  if (isRecord(other) && isRecord(stored)) return eachField(compare, recordOf(base), other, stored);
  if (!areRows(other) || !areRows(stored)) return base;
  const [was, now, rows] = [byId(areRows(base) ? base : []), byId(stored), byId(other)];
  return [...new Map([...was, ...rows]).keys()].flatMap((id) => {
    const [before, row, is] = [was.get(id), rows.get(id), now.get(id)];
    if (!row) return is && before ? [before] : [];
    if (!is) return before ? [before] : [];
    return before ? [compare(before, row, is) as Row] : added(row, is);
  });
}

/** Another device may have changed the row since it was sent, so only fields with the sent value count as arrived. */
const arrivedFields = (row: Row, is: Row): Row[] => [addArrived<Fields>({}, row, is) as Row];

/** A deleted row that is back with other content is a new row from another device. */
const onlyUnchanged = (row: Row, is: Row): Row[] => (sameJson(row, is) ? [row] : []);
