import { type Fields, isRecord, recordOf } from "../../kit/read";
import { areRows, type Row } from "../../kit/rebase";
import { BY_PLACE } from "./rows";
import type { StoryState } from "./story-data";

/** The story as just read, with each row under the id by which the page has known it so far. */
export const withKnownIds = (before: StoryState, read: StoryState): StoryState => known(before, read) as StoryState;

function known(before: unknown, read: unknown): unknown {
  if (areRows(read)) return recognised(areRows(before) ? before : [], read);
  if (!isRecord(read)) return read;
  const was: Fields = recordOf(before);
  return Object.fromEntries(Object.entries(read).map(([name, value]) => [name, known(was[name], value)]));
}

/**
 * Rows that came without an id are known by their place. The list may have moved since it was last read, so only what
 * such a row says tells which one it is. One that says something new is taken for a new row: better both versions than
 * a wrong one.
 */
function recognised(base: readonly Row[], read: Row[]): Row[] {
  if (!read.some((row) => BY_PLACE in row)) return read;
  const idsOf = new Map<string, string[]>();
  for (const row of base) idsOf.set(saying(row), [...(idsOf.get(saying(row)) ?? []), row.id]);
  const same = read.map((row) => (BY_PLACE in row ? idsOf.get(saying(row))?.shift() : row.id));
  const called = new Map(base.map((row) => [row.id, calling(row)]));
  const taken = new Set(base.map(({ id }) => id));
  return read.map((row, at) => {
    let id = same[at];
    // Still in its place and under its name, it is the same row, whatever else it says by now.
    if (!id && called.get(row.id) === calling(row) && !same.includes(row.id)) id = row.id;
    if (!id) for (id = row.id; taken.has(id); ) id += "+";
    taken.add(id);
    return { ...row, id };
  });
}

/** By what members know a row; of a relationship, whom it joins. */
const calling = ({ title, name, a, b }: Row): string => JSON.stringify([title ?? name, a, b]);

/** What reading or saving a row may change by itself. */
const INCIDENTAL = ["id", "description", "authorship", "presence"];

const saying = (row: Row): string =>
  JSON.stringify(
    Object.entries(row)
      .filter(([name]) => !INCIDENTAL.includes(name))
      .toSorted(([one], [other]) => (one < other ? -1 : 1)),
  );
