import type { MemoryRecord } from "./story-data";

/**
 * The service gives a new memory an id of its own. One that was sent without an answer is found by its words among
 * the stored ones, and takes their id wherever the page holds it: so it is neither added again nor brought back after
 * it was deleted.
 */
export function findSentMemories(
  sent: readonly MemoryRecord[],
  confirmed: readonly MemoryRecord[],
  stored: readonly MemoryRecord[],
  shown: readonly MemoryRecord[],
): void {
  const known = new Set([...confirmed, ...sent].map(({ id }) => id));
  const appeared = stored.filter(({ id }) => !known.has(id));
  const before = new Set([...confirmed, ...stored].map(({ id }) => id));
  for (const memory of sent.filter(({ id }) => !before.has(id))) {
    const { id, title, text } = memory;
    const twin = appeared.find((each) => each.title === title && each.text === text);
    if (!twin) continue;
    appeared.splice(appeared.indexOf(twin), 1);
    for (const row of [memory, ...shown]) if (row.id === id) row.id = twin.id;
  }
}
