import { type Fields, isRecord } from "./read";

const UNSAFE = new Set(["__proto__", "constructor", "prototype"]);

/** Copies `base` and adds the fields of `over`. Records within both are merged; any other value of `over` wins. */
export function mergeRecords(base: Fields, over: Fields): Fields {
  const merged: Fields = { ...base };
  for (const [name, value] of Object.entries(over)) {
    if (UNSAFE.has(name)) continue;
    const below = merged[name];
    merged[name] = isRecord(value) ? mergeRecords(isRecord(below) ? below : {}, value) : value;
  }
  return merged;
}
