import { type Fields, isRecord, recordOf } from "../../kit/read";
import { areRows, type Row } from "../../kit/rebase";
import { isByPlace } from "./rows";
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
 * The places of rows that came without an id change, and whoever saves such rows stores the places of their own last
 * read as ids. So it is what a row says that tells which one it is, else its name, and its place only after these.
 */
function recognised(base: readonly Row[], read: Row[]): Row[] {
  if (!read.some(isByPlace)) return read;
  const ids = new Map<Row, string>();
  const missing = new Set(base.filter(isByPlace));
  for (const telling of [saying, calling, ({ id }: Row) => id]) {
    const known = new Map<string, Row[]>();
    for (const row of missing) known.set(telling(row), [...(known.get(telling(row)) ?? []), row]);
    for (const row of read) {
      const same = isByPlace(row) && !ids.has(row) && known.get(telling(row))?.shift();
      if (!same) continue;
      ids.set(row, same.id);
      missing.delete(same);
    }
  }
  const taken = new Set([...base, ...read.filter((row) => !isByPlace(row))].map(({ id }) => id));
  return read.map((row) => {
    let id = ids.get(row) ?? row.id;
    if (isByPlace(row) && !ids.has(row)) while (taken.has(id)) id += "+";
    taken.add(id);
    return { ...row, id };
  });
}

/** What members call a row. */
const calling = ({ title, name }: Row): string => JSON.stringify(title ?? name);

/** What reading or saving a row may change by itself. */
const INCIDENTAL = ["id", "description", "authorship", "presence"];

const saying = (row: Row): string =>
  JSON.stringify(
    Object.entries(row)
      .filter(([name]) => !INCIDENTAL.includes(name))
      .toSorted(([one], [other]) => (one < other ? -1 : 1)),
  );
