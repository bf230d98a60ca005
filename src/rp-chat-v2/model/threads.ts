import { sameJson } from "../../kit/json";
import type { Fields } from "../../kit/read";
import type { StoryState, StoryThread } from "./story-data";
import { threadsIn } from "./story-state";

type Threads = Pick<StoryState, "threads" | "sceneThreads">;

const linesOf = (text: string): string[] => text.split("\n").filter((line) => line !== "");

/**
 * Members write open threads as lines; each is stored with the fields of its record (its id, its locks). A line that
 * was only reworded keeps the record of the line that stood in its place, unless that one is still listed elsewhere.
 * Answers null when nothing was changed.
 */
export function threadsToStore(base: Threads, mine: Threads, scene: Fields): StoryThread[] | null {
  if (base.threads === mine.threads && sameJson(base.sceneThreads, mine.sceneThreads)) return null;
  const stored = threadsIn(scene);
  const [before, now] = [linesOf(base.threads), linesOf(mine.threads)];
  const called = (threads: readonly StoryThread[], title: string) => threads.find((thread) => thread.title === title);

  const kept = now.map((title, place): StoryThread => {
    const own = called(mine.sceneThreads, title);
    const changed = own && !sameJson(own, called(base.sceneThreads, title));
    const replaced = before[place];
    const reworded = replaced && !before.includes(title) && !now.includes(replaced) ? called(stored, replaced) : null;
    return { ...((changed ? own : called(stored, title)) ?? own ?? reworded), title };
  });
  const added = stored.filter(({ title }) => !before.includes(title) && !now.includes(title));
  return [...kept, ...added];
}
