import { type Fields, isRecord } from "./read";

const UNSAFE = new Set(["__proto__", "constructor", "prototype"]);

/** Lays one record over another, records within records included. Anything else of `over` replaces what was there. */
export function mergeRecords(base: Fields, over: Fields): Fields {
  const merged: Fields = { ...base };
  for (const [name, value] of Object.entries(over)) {
    if (UNSAFE.has(name)) continue;
    const below = merged[name];
    merged[name] = isRecord(value) ? mergeRecords(isRecord(below) ? below : {}, value) : value;
  }
  return merged;
}
