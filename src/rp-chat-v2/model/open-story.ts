import { type LoadedRp, loadedRp } from "../../backend/transport/records";
import { jsonCopy, sameJson } from "../../kit/json";
import type { Fields } from "../../kit/read";
import { rebase } from "../../kit/rebase";
import type { StoredRp } from "../../service/playing";
import { AT_ODDS, waitingHere } from "./at-odds";
import type { ReplyAttempt } from "./attempts";
import type { Drafts } from "./drafts";
import { withKnownIds } from "./known-rows";
import { findSentMemories } from "./memories";
import { besideNewer } from "./newer-words";
import { OwnSaves } from "./own-saves";
import type { MemoryRecord, RpData, StoryState } from "./story-data";
import { comparedFields, comparedStories, readStory, WRITABLE } from "./story-state";
import { turnBundle, withAnswered, withDisplayed } from "./turns";
import type { RpTurn, RpTurnBundle } from "./types";
import { type UnsavedWork, type UnsavedWorks, unsavedIn } from "./unsaved-work";
import { joinedForms } from "./unsent";

const UNREAD: StoredRp = { conversation: {}, messages: [], memories: [], state: {} };

/** The one RP that the page holds: its turns, the story state, and what of it the service has confirmed. */
export class OpenStory {
  id: string;
  stored: StoredRp = UNREAD;
  rp: RpTurnBundle;
  data: RpData = { ...readStory(UNREAD), ...nothingUnsent() };
  /** The story state as last read or confirmed. A save writes the difference. */
  synced: StoryState = readStory(UNREAD);

  /** Something that was deleted here stays, since another device has changed it. The next save tells its member. */
  isSpared = false;

  /** The forms and editors that are being saved, by the names under which their words wait. */
  readonly saving = new Set<string>();
  /**
   * Those of their words that are kept with a change. A page that ends before the answer leaves them there, and not as
   * a draft too.
   */
  readonly #taken = new WeakSet<object>();

  readonly #saves = new OwnSaves();
  /** The ids of all memories that the service was ever seen to have. Its list may end before the story's last one. */
  readonly #storedMemories = new Set<string>();

  readonly #drafts: Drafts;
  readonly #works: UnsavedWorks;
  readonly #listeners = new Set<() => void>();
  #loaded: LoadedRp | null = null;

  constructor(id: string, drafts: Drafts, works: UnsavedWorks) {
    this.id = id;
    this.#drafts = drafts;
    this.#works = works;
    this.rp = turnBundle(id, UNREAD);
  }

  /** Where closed pages left changes of an RP that they could not save, and words that they had not sent. */
  async leftOver(id: string): Promise<LeftOver> {
    const [changes, words] = await Promise.all([this.#works.leftOver(id), this.#drafts.leftOver(id)]);
    return { changes, words };
  }

  /** Another RP, or the page's first, and what closed pages couldn't save of it. */
  open(id: string, stored: StoredRp, { changes }: LeftOver): void {
    this.leave();
    this.id = id;
    this.data = { ...this.data, ...nothingUnsent() };
    this.#begin(stored);
    for (const work of this.#works.takeUp(changes)) this.#resume(work);
    this.leave();
  }

  /**
   * A closed page's changes go over the story by themselves first, and then together with those that are here already.
   */
  #resume({ base, mine, saves }: UnsavedWork): void {
    const [others, othersSaves] = [this.state(), this.#saves.forget()];
    const usual = readStory(UNREAD);
    this.synced = { ...usual, ...base };
    this.#noteStored(this.synced);
    this.data = { ...this.data, ...usual, ...jsonCopy(mine) };
    this.#saves.add(saves);
    this.take(this.stored);

    const read = this.synced;
    const all = this.#changed(withKnownIds(read, others));
    this.data = { ...this.data, ...all };
    this.synced = read;
    this.#saves.add(othersSaves);
  }

  /** The same RP with nothing left but what was never sent. */
  reload(stored: StoredRp): void {
    this.#begin(stored);
    this.keepUnsaved();
  }

  #begin(stored: StoredRp): void {
    this.isSpared = false;
    this.#saves.forget();
    const read = readStory(stored);
    this.#show(stored, read, read);
  }

  /** The same RP read again. Changes that could not be saved yet stay; everything else is as it was read. */
  take(stored: StoredRp): void {
    const read = this.findDone(stored);
    this.#show(stored, read, this.#changed(read));
  }

  #show(stored: StoredRp, read: StoryState, state: StoryState): void {
    const { commands, formDrafts, draft } = this.data;
    this.#put(stored);
    this.data = { ...jsonCopy(state), commands, formDrafts, draft, suggestions: [] };
    this.synced = read;
    this.#noteStored(read);
  }

  #put(stored: StoredRp): void {
    this.stored = stored;
    this.#loaded = null;
    this.rp = turnBundle(this.id, stored);
  }

  get latest(): RpTurn | undefined {
    return this.rp.turns.at(-1);
  }

  /** The published form of the RP. It takes as long as the story, so it is made for whoever asks. */
  get loaded(): LoadedRp {
    this.#loaded ??= loadedRp(this.stored);
    return this.#loaded;
  }

  /** Shows another reply of the latest turn. */
  display(variantId: string | null): void {
    this.rp = { ...this.rp, turns: withDisplayed(this.rp.turns, variantId) };
  }

  /** Message rows that the service has confirmed since the RP was read. */
  hold(rows: readonly Fields[]): void {
    this.#put({ ...this.stored, messages: withAnswered(this.stored.messages, rows, this.latest) });
  }

  /** A document that the service has confirmed takes the place of the one that was read. */
  confirm(type: string, payload: Fields): void {
    this.stored = { ...this.stored, state: { ...this.stored.state, [type]: payload } };
    this.#loaded = null;
  }

  /** The story state as it is now, apart from what is never stored. */
  state(): StoryState {
    const names = Object.keys(this.synced) as (keyof StoryState)[];
    return jsonCopy(Object.fromEntries(names.map((name) => [name, this.data[name]]))) as unknown as StoryState;
  }

  get isSaved(): boolean {
    return !this.isWaiting && !this.isInDoubt;
  }

  get isWaiting(): boolean {
    return this.isSpared || WRITABLE.some((name) => !sameJson(this.synced[name], this.data[name]));
  }

  /** Whether the service has confirmed this change. */
  hasSaved(before: StoryState, after: StoryState): boolean {
    const changed = WRITABLE.filter((name) => !sameJson(before[name], after[name]));
    return changed.every((name) => sameJson(after[name], this.synced[name]));
  }

  /** A new change of the member's may be saved again as often as any, however often older ones were. */
  insist(): void {
    this.#saves.insist();
  }

  /** Undoes one change in the story as it is by now. What was changed again since stays. */
  takeBack(before: StoryState, after: StoryState): void {
    this.data = { ...this.data, ...comparedFields(rebase, WRITABLE, [after, this.data, before]) };
  }

  /** Whether a save has no answer yet. Only the story itself can tell what of it was done. */
  get isInDoubt(): boolean {
    return this.#saves.unanswered.length > 0;
  }

  /** What was saved here, or by the page before, a moment ago. */
  get mayBeOverwritten(): boolean {
    return this.#saves.atStake.length > 0;
  }

  /** Before changes are saved: words in the story that are newer than those the member has seen stay. */
  giveWay(stored: StoredRp): void {
    this.#giveWayTo(this.findDone(stored));
    this.#saves.giveUp();
    this.keepDraft();
  }

  #giveWayTo(now: StoryState): void {
    const { seen, mine, isSpared } = besideNewer({ seen: this.synced, mine: this.data }, now);
    this.synced = seen;
    this.data = mine;
    this.isSpared ||= isSpared;
  }

  /** The story as it is now, with the changes that weren't saved yet. */
  #changed(now: StoryState): StoryState {
    this.#giveWayTo(now);
    return comparedStories(rebase, this.synced, this.data, now);
  }

  /**
   * Notes a save that is about to be sent: the service may hold these fields as `mine` has them, or this document, also
   * where its answer gets lost.
   */
  send(fields: object, mine: StoryState, type?: string, document?: Fields): void {
    this.#saves.send(fields, this.synced, mine, type, document);
    this.keepUnsaved();
  }

  /** The service has confirmed everything that was sent. */
  confirmSent(mine: StoryState): void {
    this.#saves.answered();
    this.synced = mine;
  }

  /**
   * Finds out what of the last saves the story has, as it is stored now. The rest may still follow. Returns what the
   * story says, which is compared only then: the member's own words, saved without an answer, would pass for newer
   * ones from elsewhere.
   */
  findDone(stored: StoredRp): StoryState {
    const story = readStory(stored);
    const read = withKnownIds(this.synced, story);
    findSentMemories(this.#sentMemories, this.synced.memories, read.memories, this.data.memories);
    this.synced = this.#saves.settled(this.synced, stored, read);
    return withKnownIds(this.synced, story);
  }

  /** The service gives a new memory an id of its own. */
  renameMemory(before: string, id: string): void {
    const shown = [...this.#sentMemories, ...this.data.memories];
    for (const memory of shown) if (memory.id === before) memory.id = id;
    this.#storedMemories.add(id);
  }

  get #sentMemories(): MemoryRecord[] {
    return this.#saves.unanswered.flatMap(({ after }) => after.memories ?? []);
  }

  #noteStored({ memories }: StoryState): void {
    for (const { id } of memories) this.#storedMemories.add(id);
  }

  wasStored = ({ id }: MemoryRecord): boolean => this.#storedMemories.has(id);

  /** Takes up the words that closed pages have left, but for those that the story holds already. */
  takeUpWords({ words }: LeftOver): void {
    const { draft, formDrafts, commands } = this.data;
    if (draft) this.#drafts.keep(this.id, draft);
    if (commands.length > 0) this.#drafts.keepCommands(this.id, commands);
    this.#drafts.takeUp(this.id, words, this.rp.turns);
    this.data.draft = this.#drafts.read(this.id);
    const { [AT_ODDS]: waiting, ...forms } = joinedForms([formDrafts, this.#drafts.readForms(this.id)]);
    this.data.formDrafts = waiting ? { ...forms, [AT_ODDS]: waitingHere(this.data, waiting) } : forms;
    this.data.commands = this.#drafts.readCommands(this.id);
    this.keepDraft();
  }

  /**
   * Marks the typed words that are being saved: they are kept with the change now, and no longer as a draft. The
   * function that it returns ends that.
   */
  takeTyped(): () => void {
    const { formDrafts } = this.data;
    const taken = Object.keys(formDrafts).flatMap((name) => (this.saving.has(name) ? [formDrafts[name] ?? {}] : []));
    for (const words of taken) this.#taken.add(words);
    return () => {
      for (const words of taken) this.#taken.delete(words);
      if (taken.length > 0) this.keepDraft();
    };
  }

  keepDraft(): boolean {
    const { draft, formDrafts, commands } = this.data;
    const isElsewhere = (words: object) => this.#taken.has(words) && this.keepUnsaved();
    const typed = Object.entries(formDrafts).filter(([, words]) => !isElsewhere(words));
    const areFormsKept = this.#drafts.keepForms(this.id, Object.fromEntries(typed));
    const areCommandsKept = this.#drafts.keepCommands(this.id, commands);
    return this.#drafts.keep(this.id, draft) && areFormsKept && areCommandsKept;
  }

  /** The last request for a reply that has no answer yet, as it outlasts the page. */
  get attempt(): ReplyAttempt | null {
    return this.#drafts.readAttempt(this.id);
  }

  set attempt(attempt: ReplyAttempt | null) {
    this.#drafts.keepAttempt(this.id, attempt);
  }

  keepUnsaved(): boolean {
    return this.#works.keep(this.id, unsavedIn(this.synced, this.data, this.#saves.unanswered));
  }

  /**
   * The same before the page may be left. Where there is room, what was saved a moment ago is kept too, and the next
   * page checks that the story still has it.
   */
  leave(): boolean {
    const work = unsavedIn(this.synced, this.data, this.#saves.atStake);
    return this.#works.keep(this.id, work) || this.keepUnsaved();
  }

  /** Returns whether nothing would be lost with the page. */
  keepAll(): boolean {
    const areWordsKept = this.keepDraft() && this.#drafts.settle(this.id);
    return this.leave() && areWordsKept;
  }

  on(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  emit(): void {
    for (const listener of this.#listeners) listener();
  }
}

/** By the names of the pages that left them. */
export interface LeftOver {
  changes: readonly string[];
  words: readonly string[];
}

const nothingUnsent = () => ({ commands: [], formDrafts: {}, suggestions: [], draft: "" });
