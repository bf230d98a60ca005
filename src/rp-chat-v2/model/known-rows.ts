import type { Row } from "./rebase";
import type { StoryState } from "./story-data";

/** The story as just read, with each row under the id by which the page has known it so far. */
export function withKnownIds(before: StoryState, read: StoryState): StoryState {
  const bible = Object.entries(read.bible).map(([place, rows]) => [place, recognised(before.bible[place] ?? [], rows)]);
  return {
    ...read,
    bible: Object.fromEntries(bible),
    cast: recognised(before.cast, read.cast),
    timeline: recognised(before.timeline, read.timeline),
    knowledge: recognised(before.knowledge, read.knowledge),
    relationships: recognised(before.relationships, read.relationships),
    checkpoints: recognised(before.checkpoints, read.checkpoints),
  };
}

const KNOWN_BY_PLACE = /^[a-z]+-\d+\+*$/;

/**
 * Rows that came without an id are known by their place. The list may have moved since it was last read, so only what
 * such a row says tells which one it is. One that says something new is taken for a new row: better both versions than
 * a wrong one.
 */
function recognised<Kind extends Row>(base: readonly Row[], read: readonly Kind[]): Kind[] {
  if (!read.some(({ id }) => KNOWN_BY_PLACE.test(id))) return [...read];
  const idsOf = new Map<string, string[]>();
  for (const row of base) idsOf.set(saying(row), [...(idsOf.get(saying(row)) ?? []), row.id]);
  const taken = new Set(base.map(({ id }) => id));
  return read.map((row) => {
    if (!KNOWN_BY_PLACE.test(row.id)) return row;
    let id = idsOf.get(saying(row))?.shift();
    if (!id) for (id = row.id; taken.has(id); ) id += "+";
    taken.add(id);
    return { ...row, id };
  });
}

/** What reading or saving a row may change by itself. */
const INCIDENTAL = ["id", "description", "authorship", "presence"];

const saying = (row: Row): string =>
  JSON.stringify(
    Object.entries(row)
      .filter(([name]) => !INCIDENTAL.includes(name))
      .toSorted(([one], [other]) => (one < other ? -1 : 1)),
  );
