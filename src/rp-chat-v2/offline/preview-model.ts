/*
 * Joins the shelf of stories with the runner that plays them, and offers both to the app as one
 * model. Getters such as `data` and `rp` look up the active story at each call, so they follow
 * `activeId` when another story is opened. Turns go through the runner, while details are changed
 * directly in `data`; `#persistAndEmit` then writes and tells the listeners, in this order.
 * Replies come back through `#write`, which the shelf receives at construction and which reads
 * `fault` and `delay` from the model. `init` has to finish before the model is used.
 */
import { loadedRp } from "../../backend/transport/records";
import { jsonCopy } from "../../kit/json";
import { type Fields, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { BIBLE } from "../model/categories";
import { OPERATIONS, withoutReports } from "../model/health";
import type { LastAction } from "../model/last-action";
import type { RpData } from "../model/story-data";
import { type AutofillResult, type ConnectedRpModel, type RpHealth, SavedLater, type TurnKind } from "../model/types";
import { noteActivity } from "./activity-log";
import { bibleListAt, fillBible, reconcileRows } from "./automatic-rows";
import { createBackup, type RpBackup, validateBackup } from "./backup";
import { withFacts } from "./canon";
import { type Fault, generateFixture } from "./fixture-replies";
import type { CandidateProvider } from "./generation";
import { MemoryStorage } from "./memory-storage";
import type { MockServer } from "./mock-server";
import { OfflineStories } from "./offline-stories";
import type { RpController } from "./rp-controller";
import { OWNER } from "./sample-story";
import type { StoredStory } from "./stored-story";
import { copyStory, type NewStory, restoreStory, startStory } from "./story-copies";
import { isPresent, phaseOf } from "./story-facts";
import type { OfflineData } from "./story-records";
import { StoryRunner } from "./story-runner";
import { OFFLINE_TEXTS } from "./story-texts";

/**
 * The model of a story without a service: it is kept in the browser, and its replies are prewritten. Each step is saved
 * on the device before it is shown, so that the next page continues where this one ended.
 */
export class PreviewModel implements ConnectedRpModel {
  readonly texts = OFFLINE_TEXTS;
  readonly isLocal = true;
  readonly memberId = OWNER;
  readonly saving = new Set<string>();
  readonly listeners = new Set<() => void>();
  /** What goes wrong with the next reply, and how long replies take. */
  fault: Fault = "none";
  delay = 700;
  readonly #stories: OfflineStories;
  readonly #runner: StoryRunner;
  readonly #health: RpHealth;
  /**
   * While `change` is at work, `set` neither saves nor tells anybody, so that a change of several
   * fields is written and shown once.
   */
  #isChanging = false;

  constructor(
    readonly storage: Store = new MemoryStorage(),
    health = withoutReports,
  ) {
    this.#health = health;
    // Fields are set up before this body runs, so `#write` exists here although it is declared
    // last.
    this.#stories = new OfflineStories(storage, this.#write);
    this.#runner = new StoryRunner(this.#stories, () => this.#persistAndEmit());
  }

  get controller(): RpController {
    return this.#runner.controller;
  }

  get unanswered(): string | undefined {
    return this.#runner.unanswered;
  }

  get lastAction(): LastAction | null {
    return this.#runner.lastAction;
  }

  get server(): MockServer {
    return this.#stories.server;
  }

  get meta(): ReadonlyMap<string, OfflineData> {
    return this.#stories.meta;
  }

  get activeId(): string {
    return this.#stories.activeId;
  }

  get data(): OfflineData {
    return this.#stories.data;
  }

  get rp(): StoredStory {
    return this.#stories.story;
  }

  /**
   * Only the id and the title are filled in; the turns are to be read from `rp`.
   */
  get bundle() {
    const { activeId: id, data } = this;
    return loadedRp({ conversation: { id, title: data.title }, messages: [], memories: [], state: {} });
  }

  async init(): Promise<this> {
    await this.#runner.open(this.activeId);
    this.persist();
    return this;
  }

  /**
   * Listeners form a set: a function added twice is called once, and the first unsubscribing
   * removes it.
   */
  on(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  emit(): void {
    for (const listener of this.listeners) listener();
  }

  persist(): void {
    this.#health.draft(() => this.#stories.persist());
  }

  #persistAndEmit(): void {
    this.persist();
    this.emit();
  }

  /**
   * When the device refuses, this rejects although the change has been made and shown; it lives on
   * in memory.
   */
  async save(): Promise<true> {
    this.#persistAndEmit();
    if (!this.isSaved) throw new SavedLater(this.texts.later);
    return true;
  }

  /**
   * `make` has to do its work synchronously. What it does after an `await` would come after the
   * save, and an error there wouldn't bring the old data back.
   */
  async change(make: (data: RpData) => void): Promise<"saved" | "later"> {
    const { activeId } = this;
    const before = jsonCopy(this.data);
    this.#isChanging = true;
    try {
      make(this.data);
    } catch (refusal) {
      // The copy takes the place of the whole record, so a reference to `data` from before is
      // stale after a refusal.
      this.#stories.meta.set(activeId, before);
      throw refusal;
    } finally {
      this.#isChanging = false;
    }
    this.#persistAndEmit();
    return this.isSaved ? "saved" : "later";
  }

  readonly set: ConnectedRpModel["set"] = (field, value) => {
    const before = this.data[field];
    // The value is copied, so that later changes to the caller's object don't reach the story.
    Object.assign(this.data, { [field]: jsonCopy(value) });
    this.log(field, before, value);
    if (!this.#isChanging) this.#persistAndEmit();
  };

  log(type: unknown, before?: unknown, after?: unknown, extra?: unknown): void {
    noteActivity(this.data, textOf(type), before, after, recordOf(extra));
  }

  get isSaved(): boolean {
    return this.#stories.isKept;
  }

  get isWaiting(): boolean {
    return !this.isSaved;
  }

  /**
   * Tries the write once more, and is true when everything is on the device by now.
   */
  keepUnsaved(): boolean {
    this.persist();
    return this.isSaved;
  }

  /**
   * `persist` writes synchronously, so there is nothing to wait for.
   */
  async waitForWrites(): Promise<void> {}

  async refresh(): Promise<void> {
    await this.reconcile();
    this.emit();
  }

  /**
   * Saves without telling the listeners; `refresh` and `rebuild` do that afterwards.
   */
  async reconcile(): Promise<void> {
    reconcileRows(this.data, this.rp);
    this.persist();
  }

  phase = (): string => phaseOf(this.rp, this.data.date);

  present = (character: Fields): boolean | undefined => isPresent(this.rp, character);

  presence = (character: Fields) => {
    const isThere = this.present(character);
    // Undefined has to be asked for first, or a character nobody has placed would count as
    // offscreen.
    return isThere === undefined ? "unknown" : isThere ? "present" : "offscreen";
  };

  /** Sets a fact that overrides what replies say. */
  putManualFact(key: string, value?: unknown): void {
    // This replaces the story on the server but neither saves nor shows it, which is left to the
    // caller.
    const { rp } = this;
    const isKnown = rp.manualFacts.some((fact) => fact.key === key);
    // A known key keeps its position and gets the new value; a new one goes to the end, so no key
    // appears twice.
    const manualFacts = isKnown
      ? rp.manualFacts.map((fact) => (fact.key === key ? { ...fact, value } : fact))
      : [...rp.manualFacts, { key, value }];
    this.server.rps.set(rp.id, withFacts({ ...rp, manualFacts }));
  }

  run(kind: TurnKind, content = ""): Promise<boolean> {
    return this.#health.turn(OPERATIONS[kind], () => this.#runner.run(kind, content));
  }

  retry(): Promise<boolean> {
    // Health counts each retry as a "reroll", even when it repeats a message, an edit or a
    // deletion.
    return this.#health.turn("reroll", () => this.#runner.retry());
  }

  /** The first reply to a turn is requested in the same way as another one. */
  freshReplyKind(): "regenerate" {
    return "regenerate";
  }

  selectVariant(id: string): Promise<void> {
    return this.controller.selectVariant(id);
  }

  editLatest(actor: "user" | "ai", content: string): Promise<boolean> {
    return this.#runner.edit(actor, content);
  }

  async deleteFrom(messageId: string): Promise<true> {
    // The runner answers false when a deletion failed; here that becomes an error, with the
    // controller's own reason if it has one.
    if (await this.#runner.deleteFrom(messageId)) return true;
    throw new Error(this.controller.state.error ?? "The deletion hasn’t been confirmed yet. Retry it in the chat.");
  }

  async rebuild(target: string, category: string | null = null): Promise<AutofillResult> {
    // An empty category counts as none, which means the whole bible. The first list has place 0,
    // so `place` is compared with null further down.
    const place = category ? bibleListAt(category) : null;
    // The facts come first, then the rows made from them, then the bible: another order would fill
    // lists from outdated facts.
    this.server.recompute(this.activeId);
    await this.reconcile();
    if (target === "bible") fillBible(this.data, this.rp, place);
    this.log("Canonical rebuild", null, place === null ? target : `${target} · ${BIBLE[place] ?? category}`);
    this.#persistAndEmit();
    return { completed: true, message: "Mock canonical rebuild complete. Manual entries preserved." };
  }

  /** Works out facts that couldn't be worked out before. */
  async deriveMissingFacts(): Promise<void> {
    await this.#runner.deriveFacts();
    this.#persistAndEmit();
  }

  async open(id: string): Promise<void> {
    // This comes before `activeId` moves, so that a refusal leaves the current story active.
    this.server.owned(OWNER, id);
    this.#stories.activeId = id;
    // False means that another story was opened meanwhile, and this call must not save or show
    // anything for it.
    if (await this.#runner.open(id)) this.#persistAndEmit();
  }

  async start(date = { mode: "Unknown", era: "" }): Promise<void> {
    await this.#begin(startStory(date));
  }

  /**
   * Without an index the copy holds all turns; with 0 it holds the first alone.
   */
  async clone(turnIndex: number | null = null): Promise<void> {
    await this.#begin(copyStory(this.rp, this.data, turnIndex));
  }

  exportBackup(): RpBackup {
    return createBackup(this.rp, this.data);
  }

  validateBackup(document: unknown): RpBackup {
    return validateBackup(document);
  }

  async restoreBackup(document: unknown): Promise<string> {
    return this.#begin(restoreStory(document));
  }

  /** Opens a new story. If that fails, the story is dropped, and the one before is opened again. */
  async #begin({ story, data }: NewStory): Promise<string> {
    // Remembered now, since `open` moves `activeId` before it can fail.
    const { activeId } = this;
    this.#stories.put(story, data);
    try {
      await this.open(story.id);
    } catch (failure) {
      this.#stories.drop(story.id);
      // If this fails too, its error is the one the caller sees.
      await this.open(activeId);
      throw failure;
    }
    return story.id;
  }

  readonly #write: CandidateProvider = async ({ rpId, signal }) => {
    // Read and reset before the first `await`, so that a second request made meanwhile doesn't
    // meet the same fault.
    const { fault, delay, server } = this;
    this.fault = "none";
    // The story is passed as a function and found by `rpId`, so it can be read as late as the
    // reply is made, even if another story is active by then.
    const reply = await generateFixture({ fault, delay, signal, story: () => this.#stories.at(rpId) });
    if (fault === "save") {
      server.failBeforeSave = true;
      // The timeout runs after this reply has been refused, so that only this one fails.
      setTimeout(() => {
        server.failBeforeSave = false;
      });
    }
    return reply;
  };
}
