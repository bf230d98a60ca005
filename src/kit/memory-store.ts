import type { Store } from "./storage";

/** A store for tests. Like a full device, it refuses to write once it holds `limit` characters. */
export function memoryStore(
  values: Record<string, string> = {},
  limit = Number.POSITIVE_INFINITY,
): Store & { all(): Record<string, string> } {
  const kept = new Map(Object.entries(values));
  const size = () => [...kept].reduce((total, [key, text]) => total + key.length + text.length, 0);
  return {
    all: () => Object.fromEntries(kept),
    keys: () => [...kept.keys()],
    read: (key) => kept.get(key) ?? null,
    write(key, text) {
      const before = kept.get(key);
      kept.set(key, text);
      if (size() <= limit) return true;
      if (before === undefined) kept.delete(key);
      else kept.set(key, before);
      return false;
    },
    remove(key) {
      kept.delete(key);
      return true;
    },
  };
}
