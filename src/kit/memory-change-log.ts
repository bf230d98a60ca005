import type { ChangeLog, LoggedChange } from "./change-log";

/** Notes for tests. To play a browser that has crashed, give them to a new store. */
export function memoryChangeLog(): ChangeLog {
  const kept = new Map<string, LoggedChange>();
  return {
    all: async () => [...kept.values()],
    put: async (note) => kept.set(note.key, note),
    forget: async (key) => kept.delete(key),
  };
}
