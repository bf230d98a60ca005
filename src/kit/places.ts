import { type Fields, isRecord, recordOf } from "./read";

/** A place in a record, however deep: `profile.identity.age`. */

export const valueAt = (record: Fields, place: string): unknown =>
  place.split(".").reduce<unknown>((within, name) => ownValue(within, name), record);

/** A copy with this value there. Groups that the record didn't have begin with it. */
export function withValueAt(record: Fields, place: string, value: unknown): Fields {
  const [name = "", ...inner] = place.split(".");
  const within = inner.length > 0 ? withValueAt(recordOf(ownValue(record, name)), inner.join("."), value) : value;
  return { ...record, [name]: within };
}

export const ownValue = (value: unknown, name: string): unknown =>
  isRecord(value) && Object.hasOwn(value, name) ? value[name] : undefined;
