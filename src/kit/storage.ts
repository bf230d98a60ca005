import { parseJson } from "./read";

/**
 * What the device keeps. Storage can be full, switched off or changed by another tab, so a write returns whether
 * it was kept, and a change is applied to the value as it stands now, never to a copy read earlier.
 */
export interface Store {
  readonly keys: () => string[];
  readonly read: (key: string) => string | null;
  readonly write: (key: string, text: string) => boolean;
  readonly remove: (key: string) => boolean;
}

function storeOver(find: () => Storage): Store {
  const attempt = <Result>(work: (storage: Storage) => Result, refused: Result): Result => {
    try {
      return work(find());
    } catch {
      return refused;
    }
  };
  return {
    keys: () => attempt((storage) => Array.from({ length: storage.length }, (_, at) => storage.key(at) ?? ""), []),
    read: (key) => attempt((storage) => storage.getItem(key), null),
    write: (key, text) =>
      attempt((storage) => {
        storage.setItem(key, text);
        return true;
      }, false),
    remove: (key) =>
      attempt((storage) => {
        storage.removeItem(key);
        return true;
      }, false),
  };
}

export const deviceStore = storeOver(() => localStorage);
export const tabStore = storeOver(() => sessionStorage);

export const readJson = <Value>(store: Store, key: string, reader: (value: unknown) => Value): Value =>
  reader(parseJson(store.read(key)));

export const writeJson = (store: Store, key: string, value: unknown): boolean =>
  store.write(key, JSON.stringify(value));

/** Applies one change to the stored value read afresh. Returns the new value, or null when it could not be kept. */
export function changeJson<Value>(
  store: Store,
  key: string,
  reader: (value: unknown) => Value,
  change: (value: Value) => Value,
): Value | null {
  const changed = change(readJson(store, key, reader));
  return writeJson(store, key, changed) ? changed : null;
}
