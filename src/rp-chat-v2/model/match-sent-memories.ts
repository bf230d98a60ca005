import type { MemoryRecord } from "./story-data";

/**
 * Finds new memories that were stored although the answer got lost. The page doesn't know the id that the service has
 * given such a memory, so it recognises it by its title and text, and takes the id over. Otherwise the memory would be
 * added a second time, or would come back after it was deleted.
 */
export function matchSentMemories(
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
