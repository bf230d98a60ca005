import { jsonCopy, sameJson } from "../../kit/json";
import type { MemoryRecord } from "./story-data";

/**
 * Compares notes with memories just read from the server, after a save whose answer may have been lost. An unsaved
 * memory that says the same as one that has appeared there is that one, and won't be added a second time. A changed
 * one that is gone there counts as new, so that the member's words are written all the same.
 */
export function recogniseSaved(
  mine: readonly MemoryRecord[],
  confirmed: readonly MemoryRecord[],
  stored: readonly MemoryRecord[],
): MemoryRecord[] {
  const known = new Set(confirmed.map(({ id }) => id));
  const appeared = stored.filter(({ id }) => !known.has(id) && !mine.some((memory) => memory.id === id));
  const recognised: MemoryRecord[] = [];
  for (const memory of mine) {
    const at = known.has(memory.id) ? -1 : appeared.findIndex((other) => saysTheSame(other, memory));
    const [twin] = at < 0 ? [] : appeared.splice(at, 1);
    if (!twin) continue;
    memory.id = twin.id;
    recognised.push(jsonCopy(twin));
  }
  const there = new Set(stored.map(({ id }) => id));
  const changed = (before: MemoryRecord) => mine.some((now) => now.id === before.id && !sameJson(now, before));
  return [...confirmed.filter((memory) => there.has(memory.id) || !changed(memory)), ...recognised];
}

const saysTheSame = (one: MemoryRecord, other: MemoryRecord): boolean =>
  one.title === other.title && one.text === other.text;
