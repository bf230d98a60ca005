import { type LoadedRp, loadedRp } from "../../backend/transport/records";
import { jsonCopy, sameJson } from "../../kit/json";
import type { Fields } from "../../kit/read";
import { rebase } from "../../kit/rebase";
import type { StoredRp } from "../../service/playing";
import type { ReplyAttempt } from "./attempts";
import type { DeletionConflict } from "./deletion-conflicts";
import type { Drafts } from "./drafts";
import { holdBackConflicts } from "./hold-back-conflicts";
import { withKnownIds } from "./known-rows";
import { matchSentMemories } from "./match-sent-memories";
import { OwnSaves } from "./own-saves";
import type { MemoryRecord, RpData, StoryState } from "./story-data";
import { combineFields, combineStories, readStory, WRITABLE } from "./story-state";
import { CONFLICTS_DRAFT, relocateConflicts } from "./text-conflicts";
import { turnBundle, withAnswer, withDisplayed } from "./turns";
import type { RpTurn, RpTurnBundle } from "./types";
import { type UnsavedWork, type UnsavedWorkStore, unsavedIn } from "./unsaved-work";
import { joinForms } from "./unsent";

const UNREAD: StoredRp = { conversation: {}, messages: [], memories: [], state: {} };

/** How the names of drafts begin that are typed in the editors of `modules/memories/`. */
const MEMORY_EDITOR = "memories/edit:";

/**
 * The RP that is open: its turns (`rp`) and its story state, both as the member has it (`data`) and as the service last
 * confirmed it (`synced`). Whatever differs between the two isn't saved yet.
 */
export class OpenStory {
  id: string;
  stored: StoredRp = UNREAD;
  rp: RpTurnBundle;
  data: RpData = { ...readStory(UNREAD), ...nothingUnsent() };
  synced: StoryState = readStory(UNREAD);

  /** The names of deleted rows that stay, since another device has changed them. The next save tells the member. */
  notDeleted: readonly string[] = [];

  /** The names in `formDrafts` of the forms and editors that are being saved. */
  readonly saving = new Set<string>();
  /**
   * The typed texts that are kept with the unsaved changes while they are being saved. They aren't kept as a draft as
   * well, or the next page would have them twice.
   */
  readonly #draftsBeingSaved = new WeakSet<object>();

  readonly #saves = new OwnSaves();
  /**
   * The ids of all memories that are known to be stored. The service doesn't return all memories of a long story, so
   * one that is missing in its answer may still be there.
   */
  readonly #storedMemories = new Set<string>();
  /** The ids that the service has given to new memories, by those that the page had made up. */
  readonly #memoryIds = new Map<string, string>();

  readonly #drafts: Drafts;
  readonly #unsavedWork: UnsavedWorkStore;
  readonly #listeners = new Set<() => void>();
  #loaded: LoadedRp | null = null;

  constructor(id: string, drafts: Drafts, unsavedWork: UnsavedWorkStore) {
    this.id = id;
    this.#drafts = drafts;
    this.#unsavedWork = unsavedWork;
    this.rp = turnBundle(id, UNREAD);
  }

  /** Finds the unsaved changes and the unsent texts that closed pages have left of an RP. */
  async leftOver(id: string): Promise<LeftOver> {
    const [changes, texts] = await Promise.all([this.#unsavedWork.leftOver(id), this.#drafts.leftOver(id)]);
    return { changes, texts };
  }

  /** Opens another RP, or the page's first one, and takes over what closed pages couldn't save of it. */
  open(id: string, stored: StoredRp, { changes }: LeftOver): void {
    this.keepForNextPage();
    this.id = id;
    this.data = { ...this.data, ...nothingUnsent() };
    this.#begin(stored);
    for (const work of this.#unsavedWork.takeOver(changes)) this.#resume(work);
    this.keepForNextPage();
  }

  /**
   * Merges the changes of one closed page into the story as it is stored, and then with the changes that are here
   * already. So the member is also asked where two closed pages have changed the same text.
   */
  #resume({ base, mine, saves, notDeleted }: UnsavedWork): void {
    const [others, othersSaves] = [this.state(), this.#saves.forget()];
    const usual = readStory(UNREAD);
    this.synced = { ...usual, ...base };
    this.#noteStored(this.synced);
    this.data = { ...this.data, ...usual, ...jsonCopy(mine) };
    this.#saves.add(saves);
    this.notDeleted = [...this.notDeleted, ...notDeleted];
    this.refresh(this.stored);

    const read = this.synced;
    const all = this.#mergeChangesInto(withKnownIds(read, others));
    this.data = { ...this.data, ...all };
    this.synced = read;
    this.#saves.add(othersSaves);
  }

  /** Shows the same RP as it is stored. Drops all changes that aren't saved, but keeps what is typed and not sent. */
  reload(stored: StoredRp): void {
    this.#begin(stored);
    this.keepUnsaved();
  }

  #begin(stored: StoredRp): void {
    this.notDeleted = [];
    this.#saves.forget();
    const read = readStory(stored);
    this.#show(stored, read, read);
  }

  /** Shows the same RP after it was read again. Changes that aren't saved yet stay. */
  refresh(stored: StoredRp): void {
    const read = this.reconcileSaves(stored);
    this.#show(stored, read, this.#mergeChangesInto(read));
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

  /** The whole RP as one record. Making it takes time in a long story, so it is only made when it is asked for. */
  get loaded(): LoadedRp {
    this.#loaded ??= loadedRp(this.stored);
    return this.#loaded;
  }

  /** Shows another reply of the latest turn. */
  display(variantId: string | null): void {
    this.rp = { ...this.rp, turns: withDisplayed(this.rp.turns, variantId) };
  }

  /** Adds message rows that the service has returned since the RP was read. */
  addMessages(rows: readonly Fields[]): void {
    this.#put({ ...this.stored, messages: withAnswer(this.stored.messages, rows, this.latest) });
  }

  /** Puts a document that the service has just stored in place of the one that was read. */
  confirm(type: string, payload: Fields): void {
    this.stored = { ...this.stored, state: { ...this.stored.state, [type]: payload } };
    this.#loaded = null;
  }

  /** A copy of the story state as the member has it, without drafts and other things that are never stored. */
  state(): StoryState {
    const names = Object.keys(this.synced) as (keyof StoryState)[];
    return jsonCopy(Object.fromEntries(names.map((name) => [name, this.data[name]]))) as unknown as StoryState;
  }

  get isSaved(): boolean {
    return !this.isWaiting && !this.hasUnansweredSave;
  }

  get isWaiting(): boolean {
    return this.notDeleted.length > 0 || WRITABLE.some((name) => !sameJson(this.synced[name], this.data[name]));
  }

  /** Whether the service has confirmed this change. */
  hasSaved(before: StoryState, after: StoryState): boolean {
    const changed = WRITABLE.filter((name) => !sameJson(before[name], after[name]));
    return changed.every((name) => sameJson(after[name], this.synced[name]));
  }

  /** Called for each new change: if it is overwritten, it may be saved again as often as any other. */
  allowResaves(): void {
    this.#saves.allowResaves();
  }

  /** Has the next save tell the member about a deletion conflict, even if that is on another page. */
  reportDeletionConflictLater({ names }: DeletionConflict): void {
    this.notDeleted = [...this.notDeleted, ...names];
    this.keepUnsaved();
  }

  /** Undoes one change. Whatever was changed after it stays. */
  undo(before: StoryState, after: StoryState): void {
    this.data = { ...this.data, ...combineFields(rebase, WRITABLE, [after, this.data, before]) };
  }

  /** Whether a save has no answer. Then only the stored story can tell what of it has arrived. */
  get hasUnansweredSave(): boolean {
    return this.#saves.unanswered.length > 0;
  }

  /** Whether a save may be missing from the story: it has no answer, or another device may just have overwritten it. */
  get mayBeOverwritten(): boolean {
    return this.#saves.possiblyLost.length > 0;
  }

  /**
   * Called before a save, with the story as it is stored. Changes that would replace something newer than the member
   * has seen are held back, until the member has been asked.
   */
  holdBackConflicts(stored: StoredRp): void {
    this.#holdBackConflictsWith(this.reconcileSaves(stored));
    this.#saves.giveUp();
    this.keepDraft();
  }

  #holdBackConflictsWith(now: StoryState): void {
    const { seen, mine, notDeleted } = holdBackConflicts({ seen: this.synced, mine: this.data }, now);
    this.synced = seen;
    this.data = mine;
    this.notDeleted = [...this.notDeleted, ...notDeleted];
  }

  /** Merges the changes that aren't saved yet into the story as it is `now`. */
  #mergeChangesInto(now: StoryState): StoryState {
    this.#holdBackConflictsWith(now);
    return combineStories(rebase, this.synced, this.data, now);
  }

  /** Notes a save before it is sent, since its answer may get lost. `fields` names what it sends of `mine`. */
  recordSave(fields: object, mine: StoryState, type?: string, document?: Fields): void {
    this.#saves.record(fields, this.synced, mine, type, document);
    this.keepUnsaved();
  }

  /** Notes that the service has confirmed everything that was sent, so that `mine` is saved. */
  confirmSent(mine: StoryState): void {
    this.#saves.confirmAll();
    this.synced = mine;
  }

  /**
   * Finds out which of this page's saves are in the story that was just read, and returns its story state. This has to
   * come before any comparison with it. Otherwise the member's own texts, if they were saved without an answer, would
   * be taken for newer ones from another device.
   */
  reconcileSaves(stored: StoredRp): StoryState {
    const story = readStory(stored);
    const read = withKnownIds(this.synced, story);
    const found = matchSentMemories(this.#sentMemories, this.synced.memories, read.memories);
    for (const [id, storedId] of found) this.renameMemory(id, storedId);
    this.synced = this.#saves.reconcile(this.synced, stored, read);
    return withKnownIds(this.synced, story);
  }

  /** Replaces the made-up id of a new memory with the one that the service has given it. */
  renameMemory(before: string, id: string): void {
    const shown = [...this.#sentMemories, ...this.data.memories];
    for (const memory of shown) if (memory.id === before) memory.id = id;
    this.#memoryIds.set(before, id);
    this.#storedMemories.add(id);
    this.#renameDrafts();
  }

  /**
   * The name of a draft in `formDrafts`. That of a memory's editor has the memory's id, which changes when the service
   * stores a new memory.
   */
  draftName(name: string): string {
    const id = this.#memoryIds.get(name.replace(MEMORY_EDITOR, ""));
    return id ? this.draftName(MEMORY_EDITOR + id) : name;
  }

  #renameDrafts(): void {
    const { formDrafts } = this.data;
    for (const [name, typed] of Object.entries(formDrafts)) {
      const renamed = this.draftName(name);
      if (renamed === name) continue;
      delete formDrafts[name];
      formDrafts[renamed] = Object.assign(typed, formDrafts[renamed]);
      if (this.saving.delete(name)) this.saving.add(renamed);
      this.keepDraft();
    }
  }

  /** Renames new memories in earlier copies of the story state, if the service has given them their ids since. */
  updateMemoryIds(...copies: readonly StoryState[]): void {
    for (const memory of copies.flatMap(({ memories }) => memories)) {
      memory.id = this.#memoryIds.get(memory.id) ?? memory.id;
    }
  }

  get #sentMemories(): MemoryRecord[] {
    return this.#saves.unanswered.flatMap(({ after }) => after.memories ?? []);
  }

  #noteStored({ memories }: StoryState): void {
    for (const { id } of memories) this.#storedMemories.add(id);
  }

  wasStored = ({ id }: MemoryRecord): boolean => this.#storedMemories.has(id);

  /** Takes over the unsent texts that closed pages have left, except those that are in the story already. */
  takeOverDrafts({ texts }: LeftOver): void {
    const { draft, formDrafts, commands } = this.data;
    if (draft) this.#drafts.keep(this.id, draft);
    if (commands.length > 0) this.#drafts.keepCommands(this.id, commands);
    this.#drafts.takeOver(this.id, texts, this.rp.turns);
    this.data.draft = this.#drafts.read(this.id);
    const { [CONFLICTS_DRAFT]: waiting, ...forms } = joinForms([formDrafts, this.#drafts.readForms(this.id)]);
    this.data.formDrafts = waiting ? { ...forms, [CONFLICTS_DRAFT]: relocateConflicts(this.data, waiting) } : forms;
    this.data.commands = this.#drafts.readCommands(this.id);
    this.#renameDrafts();
    this.keepDraft();
  }

  /**
   * Marks the typed texts that are being saved: they are now kept with the change, and no longer as a draft. The
   * returned function undoes that.
   */
  markDraftsSaving(): () => void {
    const { formDrafts } = this.data;
    const taken = Object.keys(formDrafts).flatMap((name) => (this.saving.has(name) ? [formDrafts[name] ?? {}] : []));
    for (const values of taken) this.#draftsBeingSaved.add(values);
    return () => {
      for (const values of taken) this.#draftsBeingSaved.delete(values);
      if (taken.length > 0) this.keepDraft();
    };
  }

  keepDraft(): boolean {
    const { draft, formDrafts, commands } = this.data;
    const isElsewhere = (words: object) => this.#draftsBeingSaved.has(words) && this.keepUnsaved();
    const typed = Object.entries(formDrafts).filter(([, words]) => !isElsewhere(words));
    const areFormsKept = this.#drafts.keepForms(this.id, Object.fromEntries(typed));
    const areCommandsKept = this.#drafts.keepCommands(this.id, commands);
    return this.#drafts.keep(this.id, draft) && areFormsKept && areCommandsKept;
  }

  /** The last request for a reply whose outcome isn't known, as it is kept for the next page. */
  get attempt(): ReplyAttempt | null {
    return this.#drafts.readAttempt(this.id);
  }

  set attempt(attempt: ReplyAttempt | null) {
    this.#drafts.keepAttempt(this.id, attempt);
  }

  keepUnsaved(): boolean {
    return this.#unsavedWork.keep(this.id, unsavedIn(this, this.#saves.unanswered));
  }

  /**
   * Like `keepUnsaved`, but for a page that may be about to close. If the device has room, recent saves are kept as
   * well, so that the next page can check that no other device has overwritten them.
   */
  keepForNextPage(): boolean {
    const work = unsavedIn(this, this.#saves.possiblyLost);
    return this.#unsavedWork.keep(this.id, work) || this.keepUnsaved();
  }

  /** Keeps unsaved changes and unsent words on the device. Returns whether nothing would be lost with the page. */
  keepAll(): boolean {
    const areWordsKept = this.keepDraft() && this.#drafts.settle(this.id);
    return this.keepForNextPage() && areWordsKept;
  }

  on(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  emit(): void {
    for (const listener of this.#listeners) listener();
  }
}

/** What closed pages have left of an RP, by its keys on the device. */
export interface LeftOver {
  changes: readonly string[];
  texts: readonly string[];
}

const nothingUnsent = () => ({ commands: [], formDrafts: {}, suggestions: [], draft: "" });
