import { sameJson } from "../../kit/json";
import type { Fields } from "../../kit/read";
import { linesOf } from "./rebase";
import type { StoryState, StoryThread } from "./story-data";
import { threadsIn } from "./story-state";

type Threads = Pick<StoryState, "threads" | "sceneThreads">;

/**
 * Members write open threads as lines; each is stored with the fields of its record (its id, its locks). A line that
 * was only reworded keeps the record of the line that stood in its place, unless that one is still listed elsewhere.
 * `lines` are the member's and those that the story has added. Answers null when nothing was changed.
 */
export function threadsToStore(base: Threads, mine: Threads, lines: string, scene: Fields): StoryThread[] | null {
  if (base.threads === mine.threads && sameJson(base.sceneThreads, mine.sceneThreads)) return null;
  const stored = threadsIn(scene);
  const [before, now] = [linesOf(base.threads), linesOf(mine.threads)];
  const called = (threads: readonly StoryThread[], title = "") => threads.find((thread) => thread.title === title);

  return linesOf(lines).map((title) => {
    const own = called(mine.sceneThreads, title);
    const changed = own && !sameJson(own, called(base.sceneThreads, title));
    const replaced = before.includes(title) ? undefined : before[now.indexOf(title)];
    const reworded = replaced && !now.includes(replaced) ? called(stored, replaced) : undefined;
    return { ...((changed ? own : called(stored, title)) ?? own ?? reworded), title };
  });
}
