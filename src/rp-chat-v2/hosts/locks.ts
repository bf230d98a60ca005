import { sameJson } from "../../kit/json";
import { type Fields, textsOf } from "../../kit/read";

interface Locked {
  /** What the record says under a lockable name. */
  read?: (record: Fields, name: string) => unknown;
  /** What members call it. */
  words?: Readonly<Record<string, string>>;
}

/**
 * A field that stays locked can't change; unlocking and changing it may happen in one save. `stored` is the record as
 * its module would show it now, so that only what the member changed can differ.
 */
export function checkLocks(
  stored: Fields | undefined,
  incoming: Fields,
  { read = fieldOf, words = {} }: Locked = {},
): void {
  if (!stored) return;
  if (stored.locked === true) throw new Error("This record is locked.");
  const stillLocked = textsOf(incoming.lockedFields);
  for (const name of textsOf(stored.lockedFields)) {
    if (stillLocked.includes(name) && !sameJson(read(stored, name), read(incoming, name))) {
      throw new Error(`Unlock ${words[name] ?? name} before changing it.`);
    }
  }
}

const fieldOf = (record: Fields, name: string): unknown => (Object.hasOwn(record, name) ? record[name] : undefined);
