import { type Fields, isRecord, parseJson, recordOf } from "../kit/read";
import { comparable, label } from "./label";
import { fieldsOf, TAGGED } from "./taxonomy";

/**
 * The labels in a stored value: a list, a list as JSON text, or words between commas, semicolons, bars or line breaks.
 */
export function tokens(value: unknown): string[] {
  if (Array.isArray(value)) return value.flatMap(tokens);
  if (!value || typeof value === "object") return [];
  const text = String(value);
  if (text.trimStart().startsWith("[")) return tokens(parseJson(text));
  return text
    .split(/[,;|\n]+/)
    .map(label)
    .filter((word) => word !== "" && word.length < 85 && !/[{}[\]]/.test(word));
}

/** All values that an item has for a group, including its tags. */
export const values = (item: unknown, key: string): string[] => [
  ...new Set([...namedValues(item, key), ...(TAGGED.has(key) ? tokens(recordOf(item).tags) : [])]),
];

/** The values that an item has under the group's own name. */
export function namedValues(item: unknown, key: string): string[] {
  const own = recordOf(item);
  const sources: Fields[] = [own.taxonomy, own.metadata, own].filter(isRecord);
  const found = sources.flatMap((source) =>
    fieldsOf(key).flatMap((field) => (Object.hasOwn(source, field) ? tokens(source[field]) : [])),
  );
  return [...new Set(found)];
}

/** Remembers what was found in an item or catalogue. Neither is ever changed, while the filters can change often. */
export function findOnce<Value>(find: (whole: object, key: string) => Value): (whole: object, key: string) => Value {
  const known = new WeakMap<object, Map<string, Value>>();
  return (whole, key) => {
    // The list may come from a host page and contain anything.
    if (typeof whole !== "object" || whole === null) return find(whole, key);
    const groups = known.get(whole) ?? new Map<string, Value>();
    known.set(whole, groups);
    const value = groups.has(key) ? (groups.get(key) as Value) : find(whole, key);
    groups.set(key, value);
    return value;
  };
}

/** An item's `values` in the form in which they are compared. */
export const comparableValues = findOnce(
  (item, key): ReadonlySet<string> => new Set(values(item, key).map(comparable)),
);
