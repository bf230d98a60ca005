import { type Fields, isRecord } from "./read";

/** Two values are the same when their JSON texts are. Large ones, which mostly are the same, are compared without a text. */
export function sameJson(one: unknown, other: unknown): boolean {
  if (one === other) return true;
  if (Array.isArray(one) && Array.isArray(other)) {
    return one.length === other.length && one.every((value, at) => sameJson(value, other[at]));
  }
  if (!isPlain(one) || !isPlain(other)) return JSON.stringify(one) === JSON.stringify(other);
  const [names, others] = [saidNames(one), saidNames(other)];
  return (
    names.length === others.length && names.every((name, at) => name === others[at] && sameJson(one[name], other[name]))
  );
}

const isPlain = (value: unknown): value is Fields => isRecord(value) && typeof value.toJSON !== "function";

/** What is undefined isn't said. */
function saidNames(record: Fields): string[] {
  const names = Object.keys(record);
  return names.some((name) => record[name] === undefined) ? names.filter((name) => record[name] !== undefined) : names;
}

/** A deep copy of what JSON can say; anything else is left out. */
export const jsonCopy = <Value>(value: Value): Value =>
  value === undefined ? value : (JSON.parse(JSON.stringify(value)) as Value);
