import { type Fields, isRecord, recordOf } from "./read";

/** A path names a value within a record, such as `profile.identity.age`. */

export const valueAt = (record: Fields, path: string): unknown =>
  path.split(".").reduce<unknown>((within, name) => ownValue(within, name), record);

/** Returns a copy of the record with this value at the path. Records that are missing on the way there are added. */
export function withValueAt(record: Fields, path: string, value: unknown): Fields {
  const [name = "", ...inner] = path.split(".");
  const within = inner.length > 0 ? withValueAt(recordOf(ownValue(record, name)), inner.join("."), value) : value;
  return { ...record, [name]: within };
}

export const ownValue = (value: unknown, name: string): unknown =>
  isRecord(value) && Object.hasOwn(value, name) ? value[name] : undefined;
