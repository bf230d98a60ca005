import { type Fields, isRecord, recordOf } from "../../kit/read";
import { areRows, type Row } from "../../kit/rebase";
import { hasGeneratedId } from "./rows";
import type { StoryState } from "./story-data";

/**
 * The story as it was just read, but with the row ids that this page has used so far. For a row that was stored without
 * an id, each read makes one up, which isn't always the same.
 */
export const withKnownIds = (before: StoryState, read: StoryState): StoryState => keepIds(before, read) as StoryState;

function keepIds(before: unknown, read: unknown): unknown {
  if (areRows(read)) return recogniseRows(areRows(before) ? before : [], read);
  if (!isRecord(read)) return read;
  const was: Fields = recordOf(before);
  return Object.fromEntries(Object.entries(read).map(([name, value]) => [name, keepIds(was[name], value)]));
}

/**
 * A made-up id comes from the row's position, which changes when rows are added, and another device may have stored the
 * one that it has made up. So such a row is recognised by its content, else by its title, and only then by its id.
 */
function recogniseRows(base: readonly Row[], read: Row[]): Row[] {
  if (!read.some(hasGeneratedId)) return read;
  const ids = new Map<Row, string>();
  const missing = new Set(base.filter(hasGeneratedId));
  for (const keyOf of [contentKey, titleKey, ({ id }: Row) => id]) {
    const known = new Map<string, Row[]>();
    for (const row of missing) known.set(keyOf(row), [...(known.get(keyOf(row)) ?? []), row]);
    for (const row of read) {
      const same = hasGeneratedId(row) && !ids.has(row) && known.get(keyOf(row))?.shift();
      if (!same) continue;
      ids.set(row, same.id);
      missing.delete(same);
    }
  }
  const taken = new Set([...base, ...read.filter((row) => !hasGeneratedId(row))].map(({ id }) => id));
  return read.map((row) => {
    let id = ids.get(row) ?? row.id;
    if (hasGeneratedId(row) && !ids.has(row)) while (taken.has(id)) id += "+";
    taken.add(id);
    return { ...row, id };
  });
}

const titleKey = ({ title, name }: Row): string => JSON.stringify(title ?? name);

/** Fields that can change when a row is merely read or saved. */
const INCIDENTAL = ["id", "description", "authorship", "presence"];

const contentKey = (row: Row): string =>
  JSON.stringify(
    Object.entries(row)
      .filter(([name]) => !INCIDENTAL.includes(name))
      .toSorted(([one], [other]) => (one < other ? -1 : 1)),
  );
