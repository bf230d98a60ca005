import { sameJson } from "../../kit/json";
import { eachOf } from "../../kit/read";
import { outlasting, rebase } from "../../kit/rebase";
import type { StoredRp } from "../../service/playing";
import { textAt } from "./at-odds";
import { DOCUMENTS } from "./documents";
import { isUnknownTo, savesIn } from "./known-saves";
import type { StoryState } from "./story-data";
import { comparedStories } from "./story-state";

/** In milliseconds. Later, what is gone was taken away by somebody who had seen it. */
const LATELY = 15_000;
/** So often a change that was written over is saved again: a service that never keeps it would be sent it for ever. */
const GOES_AGAIN = 3;

export interface LastSave<Story = StoryState> {
  /** The stored story before it, with all that others have changed since. */
  story: Story;
  at: number;
  /** By the documents' names, the saves that each knew of then. */
  known: Record<string, string>;
}

/**
 * Another device that saved at the same moment didn't know of what was saved here, and has written over it. The documents tell.
 * Where the service forgets what they say of it, that shows by what stands there again as it was before the save.
 */
export class LastSaves {
  #before: readonly LastSave[] = [];
  #goesAgain = GOES_AGAIN;

  get lately(): readonly LastSave[] {
    return this.#before.filter(({ at }) => Date.now() - at < LATELY);
  }

  add(before: StoryState, { state }: StoredRp): void {
    this.#before = [...this.lately, { story: before, at: Date.now(), known: eachOf(state, savesIn) }];
  }

  /** The saved story, but what a document holds that doesn't know of a save is as it was before that, so that all goes again. */
  knownTo({ state }: StoredRp, saved: StoryState): StoryState {
    const before = Object.entries(DOCUMENTS).flatMap(([type, table]) => {
      const unknown = this.#before.find(({ known }) => isUnknownTo(state[type], known[type]));
      return unknown ? [partOf(unknown.story, table)] : [];
    });
    if (before.length === 0 || this.#goesAgain === 0) return saved;
    this.#goesAgain -= 1;
    for (const save of this.#before) save.known = eachOf(state, savesIn);
    return Object.assign({}, saved, ...before);
  }

  insist(): void {
    this.#goesAgain = GOES_AGAIN;
  }

  /** Those of another page, or none. */
  resume(saves: readonly LastSave[]): void {
    this.#before = saves;
  }

  isUndone = (place: string, read: StoryState): boolean =>
    this.lately.some(({ story }) => textAt(story, place) === textAt(read, place));

  /** What of the saved story has outlasted the others' saves, as far as no document tells of them. The rest goes again. */
  outlasting({ state }: StoredRp, saved: StoryState, read: StoryState): StoryState {
    this.#before = this.lately;
    if (this.#goesAgain === 0) return saved;
    const telling = Object.entries(DOCUMENTS).filter(([type]) => savesIn(state[type]));
    const untold = Object.assign({}, read, ...telling.map(([, table]) => partOf(saved, table)));
    const left = this.#before.reduce((sent, { story }) => withoutOverwritten(story, sent, untold), saved);
    for (const each of this.#before) each.story = comparedStories(rebase, saved, each.story, read);
    if (sameJson(left, saved)) return saved;
    this.#goesAgain -= 1;
    return left;
  }
}

/** What of the story a document holds. */
const partOf = (story: StoryState, table: object): Partial<StoryState> =>
  Object.fromEntries(Object.entries(story).filter(([name]) => name in table));

function withoutOverwritten(before: StoryState, sent: StoryState, read: StoryState): StoryState {
  // Memories are stored one by one: nobody writes over their list, so that a missing one was deleted, or isn't shown.
  const earlier = new Map(before.memories.map((memory) => [memory.id, memory]));
  const memories = sent.memories.map((memory) => earlier.get(memory.id) ?? memory);
  return comparedStories(outlasting, { ...before, memories }, sent, read);
}
