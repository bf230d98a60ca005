import type { Store } from "../../kit/storage";

export interface BufferedStore extends Store {
  /** Whether everything has reached the device. */
  isKept(): boolean;
}

/**
 * A store that goes on working when the device refuses a write. Everything then waits in memory until the device takes
 * it. A write returns whether nothing is waiting any more.
 *
 * The value with the key `first` is always written before the others, since these may refer to what is in it. Removals
 * come next, and then all other writes.
 */
export function bufferedStore(device: Store, first: string): BufferedStore {
  const waiting = new Map<string, string | null>();

  const placeOf = ([key, text]: readonly [string, string | null]) => (key === first ? 0 : text === null ? 1 : 2);

  function deliver(): boolean {
    const inOrder = [...waiting].sort((one, other) => placeOf(one) - placeOf(other));
    for (const [key, text] of inOrder) {
      const isDone = text === null ? device.remove(key) : device.write(key, text);
      if (!isDone) return false;
      waiting.delete(key);
    }
    return true;
  }

  function put(key: string, text: string | null): boolean {
    waiting.set(key, text);
    return deliver();
  }

  return {
    keys: () => [...new Set([...device.keys(), ...waiting.keys()])].filter((key) => waiting.get(key) !== null),
    read: (key) => (waiting.has(key) ? (waiting.get(key) ?? null) : device.read(key)),
    write: put,
    remove: (key) => put(key, null),
    isKept: () => waiting.size === 0,
  };
}

/** The part of a store whose keys begin with this name. */
export const storeBelow = (name: string, store: Store): Store => ({
  keys: () => store.keys().flatMap((key) => (key.startsWith(name) ? [key.slice(name.length)] : [])),
  read: (key) => store.read(name + key),
  write: (key, text) => store.write(name + key, text),
  remove: (key) => store.remove(name + key),
});
