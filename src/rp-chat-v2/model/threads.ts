import { type Fields, isRecord, listOf, textOf, wordOf } from "../../kit/read";
import type { Parts, StoredField } from "./stored-field";

/** An open thread of the story. */
export interface StoryThread extends Fields {
  title: string;
}

/** Threads were once plain texts. */
const threadsIn = (scene: Fields): StoryThread[] =>
  listOf(scene.threads).flatMap((thread) => {
    const row = isRecord(thread) ? { ...thread, title: textOf(thread.title) } : { title: wordOf(thread) };
    return row.title ? [row] : [];
  });

/** Both fields are views of one list, whose rows are told apart by their titles. */
type Called = { id: string; thread: StoryThread }[];
const asRows = (threads: readonly StoryThread[]): Called =>
  threads.map((thread) => ({ id: `called ${thread.title}`, thread }));
const linesOf = (text: string): string[] => text.split("\n").filter((line) => line !== "");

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
  /**
   * Each line keeps the record of the thread that it names. One that was only reworded keeps the record of the line that
   * stood in its place, unless that one is still listed elsewhere.
   */
  write(scene, { before, mine, value }) {
    const stored = threadsIn(scene);
    const [was, is] = [linesOf(before), linesOf(mine)];
    const recordOfLine = (title: string) => {
      const replaced = was.includes(title) ? undefined : was[is.indexOf(title)];
      const isFree = replaced !== undefined && !is.includes(replaced);
      return (
        stored.find((thread) => thread.title === title) ?? stored.find((thread) => isFree && thread.title === replaced)
      );
    };
    return { ...scene, threads: linesOf(value).map((title) => ({ ...recordOfLine(title), title })) };
  },
};
