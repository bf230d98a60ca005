import { jsonCopy } from "../../kit/json";
import { recordOf, textsOf } from "../../kit/read";
import type { Row } from "../../kit/rebase";
import { hasWords } from "./at-odds";
import type { StoryState } from "./story-data";

/** What was deleted here has been written on or protected elsewhere meanwhile, and stays. */
export class Spared extends Error {
  constructor() {
    super("This has changed meanwhile, so it stays. Look at it again before deleting it.");
  }
}

/** The lists whose rows members write and delete. */
type Lists = Pick<StoryState, "bible" | ListName>;
type ListName = "memories" | "knowledge" | "timeline" | "relationships" | "cast";

const listsOf = ({ bible, memories, knowledge, timeline, relationships, cast }: Lists) =>
  Object.entries<readonly Row[]>({ ...bible, memories, knowledge, timeline, relationships, cast });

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
  row: Row;
}

const locksOf = ({ locked, lockedFields }: Row): string[] => [...(locked ? ["*"] : []), ...textsOf(lockedFields)];

const wordsIn = (value: unknown): unknown[] =>
  hasWords(value) ? [value] : Object.values(recordOf(value)).flatMap(wordsIn);

/** Whether `row` says or protects something that it didn't as it `was`. */
const isNewer = (was: Row, row: Row): boolean =>
  [locksOf, wordsIn].some((partsOf) => partsOf(row).some((part) => !partsOf(was).includes(part)));

/**
 * Rows that `mine` has no more, and that were changed since `base` was read. What was protected already is the member's
 * to unlock and delete.
 */
export function newerSince(base: Lists, mine: Lists, stored: Lists): SparedRow[] {
  const deleted = new Set(deletedSince(base, mine));
  if (deleted.size === 0) return [];
  const now = new Map(listsOf(stored));
  return listsOf(base).flatMap(([list, rows]) =>
    rows.flatMap((was, place) => {
      const row = deleted.has(`${list} ${was.id}`) && now.get(list)?.find(({ id }) => id === was.id);
      return row && isNewer(was, row) ? [{ list, place, row }] : [];
    }),
  );
}

/** The story with the row at its place: `instead` of the one that stands there, or before it. */
export function withRow<Story extends Lists>(story: Story, { list, place, row }: SparedRow, instead = false): Story {
  const put = (rows: readonly Row[] = []) => rows.toSpliced(place, instead ? 1 : 0, jsonCopy(row));
  if (list in story) return { ...story, [list]: put(story[list as ListName]) };
  return { ...story, bible: { ...story.bible, [list]: put(story.bible[list]) } };
}
