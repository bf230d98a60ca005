import { isolateBidi } from "../../kit/bidi";
import { jsonCopy } from "../../kit/json";
import { recordOf, textsOf } from "../../kit/read";
import type { Row } from "../../kit/rebase";
import type { StoryState } from "./story-data";
import { isProse } from "./text-conflicts";

/** Rows that the member has deleted stay, since another device has changed or protected them in the meantime. */
export class DeletionConflict extends Error {
  constructor(readonly names: readonly string[]) {
    super([...new Set(names.map(reasonToStay)), "Check it again before you delete it."].join(" "));
  }
}

const reasonToStay = (name: string): string =>
  `${name ? `“${isolateBidi(name)}”` : "This"} has changed since you opened it, so it wasn’t deleted.`;

/** The lists whose rows members write and delete. */
type Lists = Pick<StoryState, "bible" | ListName>;
type ListName = "memories" | "knowledge" | "timeline" | "relationships" | "cast";

const listsOf = ({ bible, memories, knowledge, timeline, relationships, cast }: Lists) =>
  Object.entries<readonly Row[]>({ ...bible, memories, knowledge, timeline, relationships, cast });

const idsIn = (story: Lists): string[] =>
  listsOf(story).flatMap(([list, rows]) => rows.map(({ id }) => `${list} ${id}`));

/** The rows that are in `before` but not in `after`, each as its list and its id. */
export function deletedSince(before: Lists, after: Lists): string[] {
  const kept = new Set(idsIn(after));
  return idsIn(before).filter((id) => !kept.has(id));
}

/** Whether one of the deleted rows is in the story again. */
export function isBack(deleted: readonly string[], now: Lists): boolean {
  const there = new Set(deleted.length > 0 ? idsIn(now) : []);
  return deleted.some((id) => there.has(id));
}

interface RestoredRow {
  list: string;
  /** Its position in the list when the story was read. */
  place: number;
  row: Row;
}

const locksOf = ({ locked, lockedFields }: Row): string[] => [...(locked ? ["*"] : []), ...textsOf(lockedFields)];

const textsIn = (value: unknown): unknown[] =>
  isProse(value) ? [value] : Object.values(recordOf(value)).flatMap(textsIn);

/** Whether `row` has words or locks that it didn't have before (`was`). */
const isNewer = (was: Row, row: Row): boolean =>
  [locksOf, textsIn].some((partsOf) => partsOf(row).some((part) => !partsOf(was).includes(part)));

/**
 * The rows that the member has deleted (`mine` lacks them) and that another device has changed since `base` was read.
 * An older lock doesn't count: the member has seen it.
 */
export function deletedButChanged(base: Lists, mine: Lists, stored: Lists): RestoredRow[] {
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

/** Puts the row back into its list. With `instead`, it replaces the row at that position. */
export function withRow<Story extends Lists>(story: Story, { list, place, row }: RestoredRow, instead = false): Story {
  const put = (rows: readonly Row[] = []) => rows.toSpliced(place, instead ? 1 : 0, jsonCopy(row));
  if (list in story) return { ...story, [list]: put(story[list as ListName]) };
  return { ...story, bible: { ...story.bible, [list]: put(story.bible[list]) } };
}
