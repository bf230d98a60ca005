import { valueAt, withValueAt } from "../../kit/field-paths";
import { sameJson } from "../../kit/json";
import { eachOf, type Fields, looseTextOf, numberOf, recordOf, textOf } from "../../kit/read";
import { rebase } from "../../kit/rebase";
import type { StoredRp } from "../../service/playing";

/**
 * One field of a story, and how it is stored. Each document has a table of its fields (`scene-fields.ts`, for example):
 * the name of a row is the field's name in the app, and the row says how it is read, compared, merged and written. The
 * types of the story are derived from these tables.
 *
 * The `place` of a field can be nested in its document: `narration_preferences.pov`.
 */
export interface StoredField<Value> {
  read(document: Fields, rp: StoredRp): Value;
  /** Returns the document with the member's change in it. A field without `write` is only written by the service. */
  write?(document: Fields, change: Change<Value>): Fields;
  /** Turns the value into records and rows, so that it can be merged part by part, and back. */
  parts?: Parts<Value>;
}

export interface Change<Value> {
  /** As the service last confirmed it, and as the member wants it. */
  before: Value;
  mine: Value;
  /** What is to be stored: the member's change, merged with what others have changed. */
  value: Value;
}

export interface Parts<Value> {
  from(value: Value): unknown;
  to(parts: unknown): Value;
}

/** The fields of a document. A nested table is a group, and becomes a record in the story, such as `settings`. */
export interface FieldTable {
  readonly [name: string]: FieldRow;
}
export type FieldRow = StoredField<unknown> | FieldTable;

/** The type of the values that a table describes. */
export type ValuesOf<Table> = Optional<{
  -readonly [Name in keyof Table]: Table[Name] extends StoredField<infer Value> ? Value : ValuesOf<Table[Name]>;
}>;
type Optional<Values> = { [Name in keyof Values as undefined extends Values[Name] ? never : Name]: Values[Name] } & {
  [Name in keyof Values as undefined extends Values[Name] ? Name : never]?: Values[Name];
};

const isField = (row: FieldRow): row is StoredField<unknown> => typeof row.read === "function";

export const isWritten = (row: FieldRow): boolean =>
  isField(row) ? row.write !== undefined : Object.values(row).some(isWritten);

export const readFields = (table: FieldTable, document: Fields, rp: StoredRp): Fields =>
  Object.fromEntries(
    Object.entries(table).map(([name, row]) => [
      name,
      isField(row) ? row.read(document, rp) : readFields(row, document, rp),
    ]),
  );

/** Whether the member has changed anything in this document. A group is compared as a whole. */
export const fieldsDiffer = (table: FieldTable, before: Fields, mine: Fields): boolean =>
  Object.entries(table).some(([name, row]) =>
    isField(row) ? isChanged(row, before[name], mine[name]) : !sameJson(before[name], mine[name]),
  );

const isChanged = ({ write }: StoredField<unknown>, before: unknown, mine: unknown): boolean =>
  write !== undefined && !sameJson(before, mine);

/** Writes every field that the member has changed into the document. All others stay as they are stored. */
export const writeFields = (table: FieldTable, document: Fields, before: Fields, mine: Fields, now: Fields): Fields =>
  Object.entries(table).reduce((written, [name, row]) => {
    const [base, own, stored] = [before[name], mine[name], now[name]];
    if (!isField(row)) return writeFields(row, written, recordOf(base), recordOf(own), recordOf(stored));
    if (!row.write || !isChanged(row, base, own)) return written;
    return row.write(written, { before: base, mine: own, value: combineVersions(row, rebase, [base, own, stored]) });
  }, document);

/** Applies `combine`, for example a merge, to three versions of a field, in parts if the field has any. */
export function combineVersions(
  row: FieldRow | undefined,
  combine: (...versions: [unknown, unknown, unknown]) => unknown,
  versions: readonly [unknown, unknown, unknown],
): unknown {
  const parts = row && isField(row) ? row.parts : undefined;
  if (!parts) return combine(...versions);
  const [one, two, three] = versions;
  return parts.to(combine(parts.from(one), parts.from(two), parts.from(three)));
}

/** The kinds of fields. */

export const at = <Value>(place: string, read: (stored: unknown) => Value): StoredField<Value> => ({
  read: (document) => read(valueAt(document, place)),
  write: (document, { value }) => withValueAt(document, place, value),
});

/** An empty text reads as `usual`. `formerly` is where the text was stored before it had a place of its own. */
export const text = (place: string, usual = "", formerly = place): StoredField<string> => ({
  ...at(place, String),
  read: (document) => textOf(valueAt(document, place), textOf(valueAt(document, formerly))) || usual,
});

/** An id, or a number that is kept as it was typed. */
export const looseText = (place: string, usual = ""): StoredField<string> =>
  at(place, (stored) => looseTextOf(stored) || usual);

export const number = (place: string): StoredField<number> => at(place, (stored) => numberOf(stored));

/** A record that is always stored whole. `usual` has the values that haven't been chosen yet. */
export const record = (place: string, usual: Fields): StoredField<Fields> => ({
  ...at(place, recordOf),
  write: (document, { value }) => withValueAt(document, place, { ...usual, ...value }),
});

export const each = <Value>(place: string, read: (stored: unknown) => Value): StoredField<Record<string, Value>> =>
  at(place, (stored) => eachOf(stored, read));

/** Readers of fields that may be missing: `at("date.era", ifText)`. */
export const ifText = (stored: unknown): string | undefined => (typeof stored === "string" ? stored : undefined);
export const ifNumber = (stored: unknown): number | undefined => (typeof stored === "number" ? stored : undefined);
export const ifFlag = (stored: unknown): boolean | undefined => (typeof stored === "boolean" ? stored : undefined);

/** Writes the field to a second place as well, where the service looks for it. */
export const alsoAt = <Value>(place: string, field: StoredField<Value>): StoredField<Value> => ({
  ...field,
  write: (document, change) => withValueAt(field.write?.(document, change) ?? document, place, change.value),
});

/** A field that is only shown here, and written by the service. */
export const readOnly = <Value>(place: string, read: (stored: unknown) => Value): StoredField<Value> => ({
  read: (document) => read(valueAt(document, place)),
});
