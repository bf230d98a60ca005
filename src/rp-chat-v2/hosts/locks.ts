import { sameJson } from "../../kit/json";
import { type Fields, textsOf } from "../../kit/read";

interface LockOptions {
  /** Reads a field that can be locked. */
  read?: (record: Fields, name: string) => unknown;
  /** The names that members see for the fields. */
  labels?: Readonly<Record<string, string>>;
}

/**
 * Refuses a change of a locked field, unless the same save unlocks it. `stored` is the record as its module would show
 * it now, so that it only differs from `incoming` in what the member has changed.
 */
export function checkLocks(
  stored: Fields | undefined,
  incoming: Fields,
  { read = fieldOf, labels = {} }: LockOptions = {},
): void {
  if (!stored) return;
  if (stored.locked === true) throw new Error("This record is locked.");
  const stillLocked = textsOf(incoming.lockedFields);
  for (const name of textsOf(stored.lockedFields)) {
    if (stillLocked.includes(name) && !sameJson(read(stored, name), read(incoming, name))) {
      throw new Error(`Unlock ${labels[name] ?? name} before changing it.`);
    }
  }
}

const fieldOf = (record: Fields, name: string): unknown => (Object.hasOwn(record, name) ? record[name] : undefined);
