import { parseJson } from "./read";

/**
 * The device's storage. It can be full, switched off or changed by another tab. So a write returns whether the value
 * was kept, and a change is made to the value that is stored now, never to a copy that was read earlier.
 */
export interface Store {
  readonly keys: () => string[];
  readonly read: (key: string) => string | null;
  readonly write: (key: string, text: string) => boolean;
  readonly remove: (key: string) => boolean;
}

function createStore(find: () => Storage): Store {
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

export const deviceStore = createStore(() => localStorage);
export const tabStore = createStore(() => sessionStorage);

export const readJson = <Value>(store: Store, key: string, reader: (value: unknown) => Value): Value =>
  reader(parseJson(store.read(key)));

export const writeJson = (store: Store, key: string, value: unknown): boolean =>
  store.write(key, JSON.stringify(value));

/** Changes the value that is stored now. Returns the new value, or null if it couldn't be kept. */
export function changeJson<Value>(
  store: Store,
  key: string,
  reader: (value: unknown) => Value,
  change: (value: Value) => Value,
): Value | null {
  const changed = change(readJson(store, key, reader));
  return writeJson(store, key, changed) ? changed : null;
}

/** Runs `work`. If it returns false, the keys for which `isOwn` is true get their old values back. */
export function allOrNothing(store: Store, isOwn: (key: string) => boolean, work: () => boolean): boolean {
  const before = new Map(store.keys().flatMap((key) => (isOwn(key) ? [[key, store.read(key) ?? ""] as const] : [])));
  if (work()) return true;
  for (const key of store.keys()) if (isOwn(key) && !before.has(key)) store.remove(key);
  // On a full device, values that get shorter make room for the others. None may be missing in the meantime: other tabs
  // would see that, and delete what belongs to it.
  const growth = ([key, text]: readonly [string, string]) => text.length - (store.read(key) ?? "").length;
  const changed = [...before].filter(([key, text]) => store.read(key) !== text);
  for (const [key, text] of changed.sort((one, other) => growth(one) - growth(other))) store.write(key, text);
  return false;
}
