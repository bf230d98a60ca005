import { jsonCopy, sameJson } from "../../kit/json";
import type { MemoryRecord } from "./story-data";

/** By which a new memory is found again, under the id that the page gave it. */
export type SentMemory = Pick<MemoryRecord, "id" | "title" | "text">;
/** New memories that were sent without an answer, as they were sent. */
export type Unanswered = Map<string, SentMemory>;

/**
 * Compares notes with memories just read from the server: what of `mine` does it know? A new memory may be stored
 * although the answer was lost; it is found by what was sent, and neither added again nor brought back after it was
 * deleted. A changed one that is gone there counts as new, so that the member's words are written all the same.
 */
export function knownMemories(
  confirmed: readonly MemoryRecord[],
  mine: readonly MemoryRecord[],
  stored: readonly MemoryRecord[],
  unanswered: Unanswered,
): MemoryRecord[] {
  const known = new Set(confirmed.map(({ id }) => id));
  const appeared = stored.filter(({ id }) => !known.has(id));
  const found = [...unanswered].flatMap(([id, sent]) => {
    const at = appeared.findIndex(({ title, text }) => title === sent.title && text === sent.text);
    const [twin] = at < 0 ? [] : appeared.splice(at, 1);
    if (!twin) return [];
    for (const memory of mine) if (memory.id === id) memory.id = twin.id;
    return [jsonCopy(twin)];
  });
  // Another tab may still store what is only here now.
  for (const id of unanswered.keys()) if (!mine.some((memory) => memory.id === id)) unanswered.delete(id);

  const there = new Set(stored.map(({ id }) => id));
  const changed = (before: MemoryRecord) => mine.some((now) => now.id === before.id && !sameJson(now, before));
  return [...confirmed.filter((memory) => there.has(memory.id) || !changed(memory)), ...found];
}
