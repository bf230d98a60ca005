import type { Note, Notes } from "./notes-database";

/** Notes for tests. To play a browser that has crashed, give them to a new store. */
export function notesOf(): Notes {
  const kept = new Map<string, Note>();
  return {
    all: async () => [...kept.values()],
    put: async (note) => kept.set(note.key, note),
    forget: async (key) => kept.delete(key),
  };
}
