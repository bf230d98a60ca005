import { jsonCopy } from "../../kit/json";
import type { BibleEntry, StoryState } from "./story-data";

/** What was deleted here has been protected elsewhere meanwhile, and stays. */
export class Spared extends Error {
  constructor() {
    super("This was protected on another device meanwhile, so it stays. Unlock its fields before deleting it.");
  }
}

/** The lists whose rows are protected against their member as well. */
type Lists = Pick<StoryState, "memories" | "knowledge" | "bible">;

const listsOf = ({ memories, knowledge, bible }: Lists): [list: string, rows: readonly BibleEntry[]][] =>
  Object.entries({ ...bible, memories, knowledge });

const idsIn = (story: Lists): string[] =>
  listsOf(story).flatMap(([list, rows]) => rows.map(({ id }) => `${list} ${id}`));

/** What `before` holds and `after` doesn't. */
export function deletedSince(before: Lists, after: Lists): string[] {
  const kept = new Set(idsIn(after));
  return idsIn(before).filter((id) => !kept.has(id));
}

/** Whether some of it is there again. */
export function isBack(deleted: readonly string[], now: Lists): boolean {
  const there = new Set(deleted.length > 0 ? idsIn(now) : []);
  return deleted.some((id) => there.has(id));
}

interface SparedRow {
  list: string;
  /** Where it stood when the story was read. */
  place: number;
  row: BibleEntry;
}

const locksOf = ({ locked, lockedFields = [] }: BibleEntry): string[] => [...(locked ? ["*"] : []), ...lockedFields];

/**
 * Rows that `mine` has no more, and that were protected since `base` was read. What was protected already is the member's
 * to unlock and delete.
 */
export function protectedSince(base: Lists, mine: Lists, stored: Lists): SparedRow[] {
  const deleted = new Set(deletedSince(base, mine));
  if (deleted.size === 0) return [];
  const now = new Map(listsOf(stored));
  return listsOf(base).flatMap(([list, rows]) =>
    rows.flatMap((was, place) => {
      const row = deleted.has(`${list} ${was.id}`) && now.get(list)?.find(({ id }) => id === was.id);
      return row && locksOf(row).some((lock) => !locksOf(was).includes(lock)) ? [{ list, place, row }] : [];
    }),
  );
}

/** The story with the row at its place: `instead` of the one that stands there, or before it. */
export function withRow<Story extends Lists>(story: Story, { list, place, row }: SparedRow, instead = false): Story {
  const put = <Row extends BibleEntry>(rows: readonly Row[] = []): Row[] =>
    rows.toSpliced(place, instead ? 1 : 0, jsonCopy(row) as Row);
  if (list === "memories" || list === "knowledge") return { ...story, [list]: put<BibleEntry>(story[list]) };
  return { ...story, bible: { ...story.bible, [list]: put(story.bible[list]) } };
}
