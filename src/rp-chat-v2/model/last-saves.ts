import { sameJson } from "../../kit/json";
import { outlasting, rebase } from "../../kit/rebase";
import { textAt } from "./at-odds";
import type { StoryState } from "./story-data";
import { comparedStories } from "./story-state";

/** In milliseconds. Later, what is gone was taken away by somebody who had seen it. */
const LATELY = 15_000;
/** So often a change that was written over is saved again: a service that never keeps it would be sent it for ever. */
const GOES_AGAIN = 3;

/**
 * Another device that saved at the same moment didn't know of what was saved here, and has written over it. That shows by what
 * stands there again as it was before the save.
 */
export class LastSaves {
  /** For each save the stored story before it, with all that others have changed since. */
  #before: { story: StoryState; at: number }[] = [];
  #goesAgain = GOES_AGAIN;

  get #lately() {
    return this.#before.filter(({ at }) => Date.now() - at < LATELY);
  }

  add(before: StoryState): void {
    this.#before = [...this.#lately, { story: before, at: Date.now() }];
  }

  insist(): void {
    this.#goesAgain = GOES_AGAIN;
  }

  forget(): void {
    this.#before = [];
  }

  isUndone = (place: string, read: StoryState): boolean =>
    this.#lately.some(({ story }) => textAt(story, place) === textAt(read, place));

  /** What of the saved story has outlasted the others' saves. The rest goes again. */
  outlasting(saved: StoryState, read: StoryState): StoryState {
    if (this.#goesAgain === 0) return saved;
    const before = this.#lately;
    const left = before.reduce((sent, { story }) => withoutOverwritten(story, sent, read), saved);
    for (const each of before) each.story = comparedStories(rebase, saved, read, each.story);
    if (sameJson(left, saved)) return saved;
    this.#goesAgain -= 1;
    return left;
  }
}

function withoutOverwritten(before: StoryState, sent: StoryState, read: StoryState): StoryState {
  // Memories are stored one by one: nobody writes over their list, so that a missing one was deleted, or isn't shown.
  const earlier = new Map(before.memories.map((memory) => [memory.id, memory]));
  const memories = sent.memories.map((memory) => earlier.get(memory.id) ?? memory);
  return comparedStories(outlasting, { ...before, memories }, sent, read);
}
