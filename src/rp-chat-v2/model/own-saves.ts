import { newId } from "../../kit/ids";
import { sameJson } from "../../kit/json";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { confirmed, rebase, restored } from "../../kit/rebase";
import type { StoredRp } from "../../service/playing";
import type { StoryState } from "./story-data";
import { comparedFields } from "./story-state";

/**
 * Two devices may save one story at the same moment. The service takes whole documents and doesn't ask what they are
 * based on: the last to arrive takes the place of the other, though that one's member has been told that it is saved.
 *
 * So a document carries one thing besides its content: `last_saves` names the last saves that its writer knew of. And
 * each page remembers its own. Whenever the story is read, it tells which of them it has. One that a document doesn't
 * name was written over by somebody who hadn't seen it, or has never arrived: its changes count as unsaved, and go with
 * the next save over what stands there by then.
 *
 * Memories and the story's own row name no saves, and a service may forget the names. There the words have to tell:
 * where all is as it was before the save, it is missing.
 */
const PLACE = "last_saves";
const NAMED = 20;

const namesIn = (document: unknown): string[] => textOf(recordOf(document)[PLACE]).split(" ").filter(Boolean);

/**
 * `before` is the stored document that this one replaces. One without names goes by its length, so that two first saves
 * have something before them in common, unless the document was written anew between them.
 */
export function withSave(document: Fields, before: Fields): Fields {
  const known = namesIn(before);
  if (known.length === 0) known.push(String(JSON.stringify(before).length));
  return { ...document, [PLACE]: [...known, newId().slice(0, 8)].slice(-NAMED).join(" ") };
}

export interface OwnSave {
  /** The fields that it sent, as they were saved before, and as it has them. */
  before: Partial<StoryState>;
  after: Partial<StoryState>;
  /** The document that it stored, and the saves that are named there, this one last. */
  type: string;
  names: readonly string[];
  at: number;
  /** Whether it is a part of the saved story. Else its answer is outstanding, or was lost. */
  counts: boolean;
}

/** Each holds all that its document said. */
const REMEMBERED = 8;
/** In milliseconds. Where only words tell, what is gone later was taken away by somebody who had seen it. */
const LATELY = 15_000;
/**
 * How often changes that were written over are saved again: a service that never keeps them would be sent them for
 * ever.
 */
const MOST_RESAVES = 3;

export class OwnSaves {
  #saves: readonly OwnSave[] = [];
  #resavesLeft = MOST_RESAVES;

  get unanswered(): readonly OwnSave[] {
    return this.#saves.filter(({ counts }) => !counts);
  }

  /** Those that the story may lack, as far as this page can know. */
  get atStake(): readonly OwnSave[] {
    return this.#saves.filter((save) => !save.counts || isRecent(save));
  }

  /** Takes over the saves of a closed page. */
  add(saves: readonly OwnSave[]): void {
    this.#saves = [...saves, ...this.#saves];
  }

  /** Returns the saves that it forgets. */
  forget(): readonly OwnSave[] {
    const saves = this.#saves;
    this.#saves = [];
    return saves;
  }

  /**
   * Notes a save that is about to be sent: the service may hold these fields of the story as `mine` has them, also
   * where its answer gets lost.
   */
  send(fields: object, saved: StoryState, mine: StoryState, type = "", document: Fields = {}): void {
    const [before, after] = [partOf(saved, fields), partOf(mine, fields)];
    if (sameJson(before, after)) return;
    const save = { before, after, type, names: namesIn(document), at: Date.now(), counts: false };
    this.#saves = [...this.#saves, save].slice(-REMEMBERED);
  }

  answered(): void {
    this.#saves = this.#saves.flatMap((save) => (save.counts ? [save] : counted(save)));
  }

  /** Forgets the saves without an answer: what the story lacks of them goes with the next one. */
  giveUp(): void {
    this.#saves = this.#saves.filter(({ counts }) => counts);
  }

  /** A new change of the member's may be saved again as often as any, however often older ones were. */
  insist(): void {
    this.#resavesLeft = MOST_RESAVES;
  }

  /**
   * The saved story with those of the saves that the stored one has, and without the others: what they have changed is
   * unsaved again. `read` is what the stored one says.
   */
  settled(saved: StoryState, { state }: StoredRp, read: StoryState): StoryState {
    let story = saved;
    const left = this.#saves.toReversed().flatMap((save) => {
      const isThere = isIn(state[save.type], save);
      if (isThere === save.counts || (save.counts && this.#resavesLeft === 0)) return [save];
      const now = otherwise(story, save, isThere === undefined ? read : undefined);
      if (sameJson(now, partOf(story, save.after))) return [save];
      story = { ...story, ...now };
      return save.counts ? [] : counted(save);
    });
    if (left.length < this.#saves.length) this.#resavesLeft -= 1;
    this.#saves = left.toReversed();
    return story;
  }
}

/** Counted both ways: after the clock was set back, a save would else stay recent for hours. */
const isRecent = ({ at }: OwnSave): boolean => Math.abs(Date.now() - at) < LATELY;

/** Whether the document has this save. Undefined where only its words can tell. */
function isIn(document: unknown, save: OwnSave): boolean | undefined {
  const known = namesIn(document);
  const [own = "", ...before] = save.names.toReversed();
  if (known.includes(own)) return true;
  if (before.some((name) => known.includes(name))) return false;
  // Whoever has written it anew since has seen what was saved by then.
  return save.counts && (known.length > 0 || !isRecent(save)) ? true : undefined;
}

/**
 * The fields of the saved story as they are without a save that counts, or with one that doesn't. Where only words can
 * tell, `read` has them, and some of it may be so and some not.
 */
function otherwise(story: StoryState, { before, after, counts }: OwnSave, read?: StoryState): Partial<StoryState> {
  const names = Object.keys(after) as (keyof StoryState)[];
  const changed = comparedFields(rebase, names, counts ? [after, before, story] : [before, after, story]);
  return read ? comparedFields(counts ? restored : confirmed, names, [story, changed, read]) : changed;
}

const partOf = (story: StoryState, fields: object): Partial<StoryState> =>
  Object.fromEntries(Object.entries(story).filter(([name]) => name in fields));

/**
 * Nobody writes over the story's own row, where each field is changed by itself, nor over the list of memories, so that
 * a missing one was deleted, or isn't shown.
 */
function counted(save: OwnSave): OwnSave[] {
  const { before, after, type } = save;
  if (type) return [{ ...save, counts: true }];
  const { memories } = after;
  if (!memories) return [];
  const earlier = new Map(before.memories?.map((memory) => [memory.id, memory]));
  const there = memories.map((memory) => earlier.get(memory.id) ?? memory);
  return [{ ...save, before: { memories: there }, after: { memories }, counts: true }];
}
