import { type Fields, isRecord, listOf, looseTextOf, textOf } from "../../kit/read";
import type { Parts, StoredField } from "./stored-field";

/** An open thread of the story. */
export interface StoryThread extends Fields {
  title: string;
}

/** The title as a single line, since members write one thread a line. */
const titleIn = (text: string): string => text.replace(/\s+/g, " ").trim();

/** Older stories have threads as plain texts. */
const threadsIn = (scene: Fields): StoryThread[] =>
  listOf(scene.threads).flatMap((thread) => {
    const title = titleIn(isRecord(thread) ? textOf(thread.title) : looseTextOf(thread));
    return title ? [{ ...(isRecord(thread) && thread), title }] : [];
  });

/**
 * `threadRecords` and `threadLines` below read the same list. So that a merge can tell its threads apart, each gets an
 * id made of its title, and of a number if several have the same title.
 */
type ThreadRow = { id: string; thread: StoryThread };
function asRows(threads: readonly StoryThread[]): ThreadRow[] {
  const count = new Map<string, number>();
  return threads.map((thread) => {
    const number = (count.get(thread.title) ?? 0) + 1;
    count.set(thread.title, number);
    return { id: `${number} called ${thread.title}`, thread };
  });
}
const linesOf = (text: string): string[] => text.split("\n").map(titleIn).filter(Boolean);

const asRecords: Parts<StoryThread[]> = {
  from: asRows,
  to: (rows: ThreadRow[]) => rows.map(({ thread }) => thread),
};
const asLines: Parts<string> = {
  from: (text) => asRows(linesOf(text).map((title) => ({ title }))),
  to: (rows: ThreadRow[]) => rows.map(({ thread }) => thread.title).join("\n"),
};

/** The threads with all their fields. */
export const threadRecords: StoredField<StoryThread[]> = {
  read: threadsIn,
  write: (scene, { value }) => ({ ...scene, threads: value }),
  parts: asRecords,
};

/** The titles alone, one a line, as members edit them. */
export const threadLines: StoredField<string> = {
  read: (scene) => asLines.to(asRows(threadsIn(scene))),
  parts: asLines,
  write: (scene, { before, mine, value }) => ({ ...scene, threads: threadsOf(value, threadsIn(scene), before, mine) }),
};

/**
 * Turns lines back into threads. A line with the title of a known thread keeps that thread's record. So does a line
 * that the member has reworded: it takes the record of the line that was in its place. `before` has the lines as they
 * were, `mine` as the member has left them.
 */
export function threadsOf(lines: string, records: readonly StoryThread[], before = lines, mine = lines): StoryThread[] {
  const free = [...records];
  const take = (title: string | undefined) => {
    const at = free.findIndex((thread) => thread.title === title);
    return at < 0 ? undefined : free.splice(at, 1)[0];
  };
  const [was, is] = [linesOf(before), linesOf(mine)];
  const named = linesOf(lines).map((title) => ({ title, record: take(title) }));
  return named.map(({ title, record }) => ({
    ...(record ?? (was.includes(title) ? undefined : take(was[is.indexOf(title)]))),
    title,
  }));
}

export const ALREADY_LISTED = "This thread is already listed.";

/** Threads are told apart by their titles. So the member can't add a second one with the same title. */
export function refuseRepeated(before: string, mine: string): void {
  const repeated = (text: string) => linesOf(text).filter((title, at, titles) => titles.indexOf(title) < at);
  const known = repeated(before);
  if (repeated(mine).some((title) => !known.includes(title))) throw new Error(ALREADY_LISTED);
}
