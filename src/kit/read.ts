/**
 * Helpers that read unknown data. Whatever comes from the server, storage, the address or a file is `unknown` until a
 * reader made of these functions has turned it into a typed record.
 */
export type Fields = Record<string, unknown>;

export const isRecord = (value: unknown): value is Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** The value if it is a record, otherwise an empty one. */
export const recordOf = (value: unknown): Fields => (isRecord(value) ? value : {});

export const textOf = (value: unknown, otherwise = ""): string => (typeof value === "string" ? value : otherwise);

/** For ids and other texts that may arrive as numbers. */
export const looseTextOf = (value: unknown): string =>
  typeof value === "number" && Number.isFinite(value) ? String(value) : textOf(value);

export const numberOf = (value: unknown, otherwise = 0): number =>
  typeof value === "number" && Number.isFinite(value) ? value : otherwise;

/** Reads a record whose values are all of one kind. */
export const eachOf = <Value>(value: unknown, read: (each: unknown) => Value): Record<string, Value> =>
  Object.fromEntries(Object.entries(recordOf(value)).map(([name, each]) => [name, read(each)]));

/** Servers return a list either by itself or as `items`. */
export function listOf(value: unknown): unknown[] {
  const list = isRecord(value) ? value.items : value;
  return Array.isArray(list) ? list : [];
}

/** The value if it is one of these words. */
export const oneOf = <Word extends string>(words: readonly Word[], value: unknown, otherwise: Word): Word =>
  words.find((word) => word === value) ?? otherwise;

export const recordsOf = (value: unknown): Fields[] => listOf(value).filter(isRecord);

export const textsOf = (value: unknown): string[] => listOf(value).filter((each) => typeof each === "string");

/** The parsed value, or undefined if the text isn't valid JSON. */
export function parseJson(text: string | null | undefined): unknown {
  if (!text) return undefined;
  try {
    return JSON.parse(text) as unknown;
  } catch {
    return undefined;
  }
}

/** The failure's own message, or the given sentence if it has none. */
export function messageOf(failure: unknown, otherwise: string): string {
  return (isRecord(failure) || failure instanceof Error) && typeof failure.message === "string" && failure.message
    ? failure.message
    : otherwise;
}
