/**
 * Reading unknown data at the door: what comes from the server, storage, the address or a file is `unknown`
 * until a reader has made a record of it. These are the words such readers are written in.
 */
export type Fields = Record<string, unknown>;

export const isRecord = (value: unknown): value is Fields =>
  typeof value === "object" && value !== null && !Array.isArray(value);

/** The value when it is a record, else an empty one. */
export const recordOf = (value: unknown): Fields => (isRecord(value) ? value : {});

export const textOf = (value: unknown, otherwise = ""): string => (typeof value === "string" ? value : otherwise);

/** Ids and other texts that some senders write as numbers. */
export const wordOf = (value: unknown): string =>
  typeof value === "number" && Number.isFinite(value) ? String(value) : textOf(value);

export const numberOf = (value: unknown, otherwise = 0): number =>
  typeof value === "number" && Number.isFinite(value) ? value : otherwise;

/** A record of one kind of values, each read by the same reader. */
export const eachOf = <Value>(value: unknown, read: (each: unknown) => Value): Record<string, Value> =>
  Object.fromEntries(Object.entries(recordOf(value)).map(([name, each]) => [name, read(each)]));

/** Servers answer lists bare or as `items`. */
export function listOf(value: unknown): unknown[] {
  const list = isRecord(value) ? value.items : value;
  return Array.isArray(list) ? list : [];
}

/** The value when it is one of these words. */
export const oneOf = <Word extends string>(words: readonly Word[], value: unknown, otherwise: Word): Word =>
  words.find((word) => word === value) ?? otherwise;

export const recordsOf = (value: unknown): Fields[] => listOf(value).filter(isRecord);

export const textsOf = (value: unknown): string[] => listOf(value).filter((each) => typeof each === "string");

/** The parsed value, or undefined when the text is no JSON. */
export function parseJson(text: string | null | undefined): unknown {
  if (!text) return undefined;
  try {
    return JSON.parse(text) as unknown;
  } catch {
    return undefined;
  }
}

/** What a failure says to the member, else the given sentence. */
export function messageOf(failure: unknown, otherwise: string): string {
  return (isRecord(failure) || failure instanceof Error) && typeof failure.message === "string" && failure.message
    ? failure.message
    : otherwise;
}
