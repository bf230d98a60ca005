import type { ChangeLog, LoggedChange } from "./change-log";

/** A log for tests. To simulate a browser that has crashed, give its log to a new store. */
export function memoryChangeLog(): ChangeLog {
  const kept = new Map<string, LoggedChange>();
  return {
    all: async () => [...kept.values()],
    put: async (change) => kept.set(change.key, change),
    forget: async (key) => kept.delete(key),
  };
}
