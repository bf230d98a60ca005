import { type Fields, isRecord } from "./read";

/** Whether two values are equal as JSON. The order of a record's fields doesn't matter. */
export function sameJson(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((value, at) => sameJson(value, other[at]));
  }
  if (!isPlain(one) || !isPlain(other)) return JSON.stringify(one) === JSON.stringify(other);
  const names = definedNames(one);
  return (
    names.length === definedNames(other).length &&
    names.every((name) => Object.hasOwn(other, name) && sameJson(one[name], other[name]))
  );
}

const isPlain = (value: unknown): value is Fields => isRecord(value) && typeof value.toJSON !== "function";

/** JSON leaves out the fields that are undefined. */
function definedNames(record: Fields): string[] {
  const names = Object.keys(record);
  return names.some((name) => record[name] === undefined) ? names.filter((name) => record[name] !== undefined) : names;
}

/** A deep copy. Whatever JSON can't hold, such as a function, is left out. */
export const jsonCopy = <Value>(value: Value): Value =>
  value === undefined ? value : (JSON.parse(JSON.stringify(value)) as Value);
