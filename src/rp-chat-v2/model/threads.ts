import { type Fields, isRecord, listOf, textOf, wordOf } from "../../kit/read";
import type { Parts, StoredField } from "./stored-field";

/** An open thread of the story. */
export interface StoryThread extends Fields {
  title: string;
}

/** A thread is one line wherever it is listed. */
const titleIn = (text: string): string => text.replace(/\s+/g, " ").trim();

/** Threads were once plain texts. */
const threadsIn = (scene: Fields): StoryThread[] =>
  listOf(scene.threads).flatMap((thread) => {
    const title = titleIn(isRecord(thread) ? textOf(thread.title) : wordOf(thread));
    return title ? [{ ...(isRecord(thread) && thread), title }] : [];
  });

/**
 * Both fields are views of one list, whose rows are told apart by their titles, and by their order where these
 * are the same.
 */
type Called = { id: string; thread: StoryThread }[];
function asRows(threads: readonly StoryThread[]): Called {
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
  to: (rows: Called) => rows.map(({ thread }) => thread),
};
const asLines: Parts<string> = {
  from: (text) => asRows(linesOf(text).map((title) => ({ title }))),
  to: (rows: Called) => rows.map(({ thread }) => thread.title).join("\n"),
};

/** The threads with everything that is known of them. */
export const threadRecords: StoredField<StoryThread[]> = {
  read: threadsIn,
  write: (scene, { value }) => ({ ...scene, threads: value }),
  parts: asRecords,
};

/** The titles alone, one a line, as members write them. */
export const threadLines: StoredField<string> = {
  read: (scene) => asLines.to(asRows(threadsIn(scene))),
  parts: asLines,
  write: (scene, { before, mine, value }) => ({ ...scene, threads: threadsOf(value, threadsIn(scene), before, mine) }),
};

/**
 * The threads of these lines: each keeps the record of the thread that it names. One that was only reworded, in `mine`,
 * keeps that of the line which stood in its place `before`, unless another line has it.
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

/** Threads go by their titles, so a second one of the same would be lost among them. */
export function refuseRepeated(before: string, mine: string): void {
  const repeated = (text: string) => linesOf(text).filter((title, at, titles) => titles.indexOf(title) < at);
  const known = repeated(before);
  if (repeated(mine).some((title) => !known.includes(title))) throw new Error(ALREADY_LISTED);
}
