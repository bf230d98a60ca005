import { sameJson } from "../../kit/json";
import type { Fields } from "../../kit/read";
import { addArrived, dropOverwritten, rebase } from "../../kit/rebase";
import type { StoredRp } from "../../service/playing";
import { saveNamesIn } from "../../service/save-names";
import type { StoryState } from "./story-data";
import { combineFields } from "./story-state";

/**
 * Notices when another device has overwritten what this page saved, so that it is saved again.
 *
 * The service stores whole documents, and the last one to arrive replaces the one before. When two devices save the
 * same document at the same moment, the first save is lost, although its member was told that it is saved.
 *
 * So each save has a random name. A document carries the names of the latest saves that are part of it (`last_saves`),
 * and each page remembers its own saves. Whenever the story is read, the page looks for them there (`reconcile`):
 *
 * - The document has the save's name: all is well.
 * - It lacks the name, but has one from before the save: another device has replaced the document without having seen
 *   the save, or the save has never arrived. Its changes count as unsaved, and the next save merges them in again.
 * - It has other names altogether: it has been rewritten since, and its writer had seen the save. Nothing is missing.
 *
 * Memories and the RP's own row have no such names, and the service may drop them when it writes a document by itself.
 * Then the page compares the content: what is again as it was before the save has been overwritten.
 */

export interface OwnSave {
  /** The fields that were sent: as they were saved before, and with the member's changes. */
  before: Partial<StoryState>;
  after: Partial<StoryState>;
  /** The document's type, empty for memories and the RP's own row. */
  type: string;
  /** The names that the document was sent with. This save's own is the last one. */
  names: readonly string[];
  at: number;
  /** Whether the page takes the changes for saved. False while there is no answer, even when it was lost. */
  counts: boolean;
}

/** How many saves a page remembers: only a few, since each has whole fields of the story, such as all memories. */
const MAX_REMEMBERED = 8;
/**
 * For how many milliseconds after a save its content is compared, where there are no names. Once another device has had
 * time to see a change, it may have undone it on purpose.
 */
const RECENT = 15_000;
/** How often overwritten changes are saved again. A service that never keeps them would be sent them for ever. */
const MAX_RESAVES = 3;

export class OwnSaves {
  #saves: readonly OwnSave[] = [];
  #resavesLeft = MAX_RESAVES;

  get unanswered(): readonly OwnSave[] {
    return this.#saves.filter(({ counts }) => !counts);
  }

  /** The saves that may be missing from the story: unanswered ones, and those that were made a moment ago. */
  get possiblyLost(): readonly OwnSave[] {
    return this.#saves.filter((save) => !save.counts || isRecent(save));
  }

  /** Adds saves that were made earlier, such as those of a closed page. */
  add(saves: readonly OwnSave[]): void {
    this.#saves = [...saves, ...this.#saves];
  }

  /** Forgets all saves, and returns them. */
  forget(): readonly OwnSave[] {
    const saves = this.#saves;
    this.#saves = [];
    return saves;
  }

  /**
   * Notes a save before it is sent, since its answer may get lost. `saved` is the story as the service last confirmed
   * it, `mine` the one that is being saved, and `fields` names what this save sends of it.
   */
  record(fields: object, saved: StoryState, mine: StoryState, type = "", document: Fields = {}): void {
    const [before, after] = [partOf(saved, fields), partOf(mine, fields)];
    if (sameJson(before, after)) return;
    const save = { before, after, type, names: saveNamesIn(document), at: Date.now(), counts: false };
    this.#saves = [...this.#saves, save].slice(-MAX_REMEMBERED);
  }

  /** Notes that the service has confirmed all saves so far. */
  confirmAll(): void {
    this.#saves = this.#saves.flatMap((save) => (save.counts ? [save] : asConfirmed(save)));
  }

  /** Forgets the unanswered saves. What the story lacks of them is still unsaved, so the next save sends it. */
  giveUp(): void {
    this.#saves = this.#saves.filter(({ counts }) => counts);
  }

  /** Allows all resaves again. Called for each new change, which may have to be saved again as often as any other. */
  allowResaves(): void {
    this.#resavesLeft = MAX_RESAVES;
  }

  /**
   * Corrects `saved`, the story that this page takes for saved, after a read. Saves that turn out to be stored are
   * added. Those that turn out to be missing are taken out, which makes their changes unsaved again. `read` is the
   * story state that was read.
   */
  reconcile(saved: StoryState, { state }: StoredRp, read: StoryState): StoryState {
    let story = saved;
    const left = this.#saves.toReversed().flatMap((save) => {
      const isThere = isIn(state[save.type], save);
      if (isThere === save.counts || (save.counts && this.#resavesLeft === 0)) return [save];
      const now = correctionFor(story, save, isThere === undefined ? read : undefined);
      if (sameJson(now, partOf(story, save.after))) return [save];
      story = { ...story, ...now };
      return save.counts ? [] : asConfirmed(save);
    });
    if (left.length < this.#saves.length) this.#resavesLeft -= 1;
    this.#saves = left.toReversed();
    return story;
  }
}

/** Compares in both directions: if the clock was set back since, the save would otherwise stay recent for hours. */
const isRecent = ({ at }: OwnSave): boolean => Math.abs(Date.now() - at) < RECENT;

/** Whether the stored document has this save. Undefined if only the content can tell. */
function isIn(document: unknown, save: OwnSave): boolean | undefined {
  const known = saveNamesIn(document);
  const [own = "", ...before] = save.names.toReversed();
  if (known.includes(own)) return true;
  if (before.some((name) => known.includes(name))) return false;
  // No name in common: the document has been rewritten since, and its writer had seen the save. That isn't certain if
  // the save had no answer, or if it is recent and the document has no names at all.
  return save.counts && (known.length > 0 || !isRecent(save)) ? true : undefined;
}

/**
 * Takes a save that counts out of the saved story, or adds one that doesn't count yet. Returns the fields that this
 * changes. With `read`, the story that was just read, only those parts are changed that are the same there.
 */
function correctionFor(story: StoryState, { before, after, counts }: OwnSave, read?: StoryState): Partial<StoryState> {
  const names = Object.keys(after) as (keyof StoryState)[];
  const changed = combineFields(rebase, names, counts ? [after, before, story] : [before, after, story]);
  return read ? combineFields(counts ? dropOverwritten : addArrived, names, [story, changed, read]) : changed;
}

const partOf = (story: StoryState, fields: object): Partial<StoryState> =>
  Object.fromEntries(Object.entries(story).filter(([name]) => name in fields));

/**
 * The save as it is remembered once it is confirmed, without what no other device can overwrite by accident. The fields
 * of the RP's own row are saved one by one, and so are memories: if one is missing later, it was deleted on purpose.
 * Only changes to the text of a memory are worth checking.
 */
function asConfirmed(save: OwnSave): OwnSave[] {
  const { before, after, type } = save;
  if (type) return [{ ...save, counts: true }];
  const { memories } = after;
  if (!memories) return [];
  const earlier = new Map(before.memories?.map((memory) => [memory.id, memory]));
  const there = memories.map((memory) => earlier.get(memory.id) ?? memory);
  return [{ ...save, before: { memories: there }, after: { memories }, counts: true }];
}
