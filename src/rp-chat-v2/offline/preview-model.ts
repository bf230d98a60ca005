import { loadedRp } from "../../backend/transport/records";
import { jsonCopy } from "../../kit/json";
import { type Fields, recordOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { BIBLE } from "../model/categories";
import { OPERATIONS, unwatched } from "../model/health";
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
import { OfflinePlay } from "./playing";
import type { RpController } from "./rp-controller";
import { OWNER } from "./sample-story";
import type { StoredStory } from "./stored-story";
import { copied, type NewStory, restored, started } from "./story-copies";
import { isPresent, phaseOf } from "./story-facts";
import type { OfflineData } from "./story-records";
import { StoryShelf } from "./story-shelf";
import { OFFLINE_WORDS } from "./words";

/**
 * The model of a story without a service: it is kept in the browser, and its replies are prewritten. Each step is saved
 * on the device before it is shown, so that the next page continues where this one ended.
 */
export class PreviewModel implements ConnectedRpModel {
  readonly words = OFFLINE_WORDS;
  readonly isLocal = true;
  readonly memberId = OWNER;
  readonly saving = new Set<string>();
  readonly listeners = new Set<() => void>();
  /** What goes wrong with the next reply, and how long replies take. */
  fault: Fault = "none";
  delay = 700;
  readonly #shelf: StoryShelf;
  readonly #play: OfflinePlay;
  readonly #health: RpHealth;
  #isChanging = false;

  constructor(
    readonly storage: Store = new MemoryStorage(),
    health = unwatched,
  ) {
    this.#health = health;
    this.#shelf = new StoryShelf(storage, this.#write);
    this.#play = new OfflinePlay(this.#shelf, () => this.#keepAndTell());
  }

  get controller(): RpController {
    return this.#play.controller;
  }

  get unanswered(): string | undefined {
    return this.#play.unanswered;
  }

  get lastAction(): LastAction | null {
    return this.#play.lastAction;
  }

  get server(): MockServer {
    return this.#shelf.server;
  }

  get meta(): ReadonlyMap<string, OfflineData> {
    return this.#shelf.meta;
  }

  get activeId(): string {
    return this.#shelf.activeId;
  }

  get data(): OfflineData {
    return this.#shelf.data;
  }

  get rp(): StoredStory {
    return this.#shelf.story;
  }

  get bundle() {
    const { activeId: id, data } = this;
    return loadedRp({ conversation: { id, title: data.title }, messages: [], memories: [], state: {} });
  }

  async init(): Promise<this> {
    await this.#play.open(this.activeId);
    this.persist();
    return this;
  }

  on(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  emit(): void {
    for (const listener of this.listeners) listener();
  }

  persist(): void {
    this.#health.draft(() => this.#shelf.persist());
  }

  #keepAndTell(): void {
    this.persist();
    this.emit();
  }

  async save(): Promise<true> {
    this.#keepAndTell();
    if (!this.isSaved) throw new SavedLater(this.words.later);
    return true;
  }

  async change(make: (data: RpData) => void): Promise<"saved" | "later"> {
    const { activeId } = this;
    const before = jsonCopy(this.data);
    this.#isChanging = true;
    try {
      make(this.data);
    } catch (refusal) {
      this.#shelf.meta.set(activeId, before);
      throw refusal;
    } finally {
      this.#isChanging = false;
    }
    this.#keepAndTell();
    return this.isSaved ? "saved" : "later";
  }

  readonly set: ConnectedRpModel["set"] = (field, value) => {
    const before = this.data[field];
    Object.assign(this.data, { [field]: jsonCopy(value) });
    this.log(field, before, value);
    if (!this.#isChanging) this.#keepAndTell();
  };

  log(type: unknown, before?: unknown, after?: unknown, extra?: unknown): void {
    noteActivity(this.data, textOf(type), before, after, recordOf(extra));
  }

  get isSaved(): boolean {
    return this.#shelf.isKept;
  }

  get isWaiting(): boolean {
    return !this.isSaved;
  }

  keepUnsaved(): boolean {
    this.persist();
    return this.isSaved;
  }

  async written(): Promise<void> {}

  async refresh(): Promise<void> {
    await this.reconcile();
    this.emit();
  }

  async reconcile(): Promise<void> {
    reconcileRows(this.data, this.rp);
    this.persist();
  }

  phase = (): string => phaseOf(this.rp, this.data.date);

  present = (character: Fields): boolean | undefined => isPresent(this.rp, character);

  presence = (character: Fields) => {
    const isThere = this.present(character);
    return isThere === undefined ? "unknown" : isThere ? "present" : "offscreen";
  };

  /** Sets a fact that overrides what replies say. */
  putManualFact(key: string, value?: unknown): void {
    const { rp } = this;
    const isKnown = rp.manualFacts.some((fact) => fact.key === key);
    const manualFacts = isKnown
      ? rp.manualFacts.map((fact) => (fact.key === key ? { ...fact, value } : fact))
      : [...rp.manualFacts, { key, value }];
    this.server.rps.set(rp.id, withFacts({ ...rp, manualFacts }));
  }

  run(kind: TurnKind, content = ""): Promise<boolean> {
    return this.#health.turn(OPERATIONS[kind], () => this.#play.run(kind, content));
  }

  retry(): Promise<boolean> {
    return this.#health.turn("reroll", () => this.#play.retry());
  }

  /** The first reply to a turn is requested in the same way as another one. */
  freshReplyKind(): "regenerate" {
    return "regenerate";
  }

  selectVariant(id: string): Promise<void> {
    return this.controller.selectVariant(id);
  }

  editLatest(actor: "user" | "ai", content: string): Promise<boolean> {
    return this.#play.edit(actor, content);
  }

  async deleteFrom(messageId: string): Promise<true> {
    if (await this.#play.deleteFrom(messageId)) return true;
    throw new Error(this.controller.state.error ?? "The deletion hasn’t been confirmed yet. Retry it in the chat.");
  }

  async rebuild(target: string, category: string | null = null): Promise<AutofillResult> {
    const place = category ? bibleListAt(category) : null;
    this.server.recompute(this.activeId);
    await this.reconcile();
    if (target === "bible") fillBible(this.data, this.rp, place);
    this.log("Canonical rebuild", null, place === null ? target : `${target} · ${BIBLE[place] ?? category}`);
    this.#keepAndTell();
    return { completed: true, message: "Mock canonical rebuild complete. Manual entries preserved." };
  }

  /** Works out facts that couldn't be worked out before. */
  async catchUp(): Promise<void> {
    await this.#play.learn();
    this.#keepAndTell();
  }

  async open(id: string): Promise<void> {
    this.server.owned(OWNER, id);
    this.#shelf.activeId = id;
    if (await this.#play.open(id)) this.#keepAndTell();
  }

  async start(date = { mode: "Unknown", era: "" }): Promise<void> {
    await this.#begin(started(date));
  }

  async clone(cut: number | null = null): Promise<void> {
    await this.#begin(copied(this.rp, this.data, cut));
  }

  exportBackup(): RpBackup {
    return createBackup(this.rp, this.data);
  }

  validateBackup(document: unknown): RpBackup {
    return validateBackup(document);
  }

  async restoreBackup(document: unknown): Promise<string> {
    return this.#begin(restored(document));
  }

  /** Opens a new story. If that fails, the story is dropped, and the one before is opened again. */
  async #begin({ story, data }: NewStory): Promise<string> {
    const { activeId } = this;
    this.#shelf.put(story, data);
    try {
      await this.open(story.id);
    } catch (failure) {
      this.#shelf.drop(story.id);
      await this.open(activeId);
      throw failure;
    }
    return story.id;
  }

  readonly #write: CandidateProvider = async ({ rpId, signal }) => {
    const { fault, delay, server } = this;
    this.fault = "none";
    const reply = await generateFixture({ fault, delay, signal, story: () => this.#shelf.at(rpId) });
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
