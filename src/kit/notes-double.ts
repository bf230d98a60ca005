import type { Note, Notes } from "./notes-database";

/** Notes for tests, which outlast the browser's death. */
export function notesOf(): Notes {
  const kept = new Map<string, Note>();
  return {
    all: async () => [...kept.values()],
    put: async (note) => kept.set(note.key, note),
    forget: async (key) => kept.delete(key),
  };
}
