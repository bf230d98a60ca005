import type { MemoryRecord } from "./story-data";

/**
 * Finds memories that were added although the answer got lost. The page doesn't know the id that the service has given
 * such a memory, so this recognises it by its title and text. Otherwise the memory would be added a second time, or
 * would come back after it was deleted. Returns the stored ids by those that the page has for the same memories.
 */
export function matchSentMemories(
  sent: readonly MemoryRecord[],
  confirmed: readonly MemoryRecord[],
  stored: readonly MemoryRecord[],
): Map<string, string> {
  const known = new Set([...confirmed, ...sent].map(({ id }) => id));
  const appeared = stored.filter(({ id }) => !known.has(id));
  const there = new Set(stored.map(({ id }) => id));
  const found = new Map<string, string>();
  for (const { id, title, text } of sent.filter(({ id }) => !there.has(id))) {
    const twin = appeared.find((each) => each.title === title && each.text === text);
    if (!twin || found.has(id)) continue;
    appeared.splice(appeared.indexOf(twin), 1);
    found.set(id, twin.id);
  }
  return found;
}
