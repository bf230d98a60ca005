import type { Store } from "../../kit/storage";
import { bufferedStore } from "./buffered-store";
import type { CandidateProvider } from "./generation";
import { pendingIn, StorageJournal } from "./journal";
import { MockServer } from "./mock-server";
import { forgetAnswers, PREVIEW_STORE, previewStoreText, readPreviewStore } from "./preview-store";
import { OWNER, seedMeta, seedRp } from "./sample-story";
import type { StoredStory } from "./stored-story";
import { type OfflineData, readStoryData } from "./story-records";
import type { RpTransport } from "./transport";

/** The first number for new ids. Smaller ones are left to the sample. */
const FIRST_SERIAL = 100;

/** All stories of an offline chat, as they are kept on the device. */
export class OfflineStories {
  readonly server: MockServer;
  readonly meta: Map<string, OfflineData>;
  readonly journal: StorageJournal;
  activeId: string;
  readonly #store: ReturnType<typeof bufferedStore>;

  constructor(device: Store, provider: CandidateProvider) {
    this.#store = bufferedStore(device, PREVIEW_STORE);
    this.journal = new StorageJournal(this.#store);
    const stored = readPreviewStore(this.#store);
    const rps = stored?.rps ?? [seedRp()];
    this.server = new MockServer(rps, provider);
    this.meta = new Map(rps.map(({ id }) => [id, stored?.meta[id] ?? seedMeta()]));
    this.activeId = stored?.activeId ?? rps[0]?.id ?? "";
    this.server.serial = stored?.serial || FIRST_SERIAL;
    for (const [key, receipt] of stored?.receipts ?? []) this.server.receipts.set(key, receipt);
    for (const [key, entry] of stored?.generation ?? []) this.server.generation.set(key, entry);
  }

  /** The open story. */
  get data(): OfflineData {
    return this.at(this.activeId).data;
  }

  get story(): StoredStory {
    return this.at(this.activeId).story;
  }

  at(rpId: string): { story: StoredStory; data: OfflineData } {
    const data = this.meta.get(rpId);
    if (!data) throw new Error("Open an RP first");
    return { story: this.server.owned(OWNER, rpId), data };
  }

  get isKept(): boolean {
    return this.#store.isKept();
  }

  /**
   * Writes everything to the device. If that is full, answers that aren't needed any more are dropped first. If it
   * still has no room, the story goes on in memory.
   */
  persist(): boolean {
    const write = () => this.#store.write(PREVIEW_STORE, previewStoreText(this.server, this.meta, this.activeId));
    return write() || (this.forgetAnswers() && write());
  }

  /** Forgets the answers that no step in the journal is waiting for. Returns false if there are none. */
  forgetAnswers(): boolean {
    const waiting = [...this.server.rps.keys()].flatMap((rpId) => {
      const { continuation, deletion } = pendingIn(this.journal, rpId);
      return [continuation, deletion].flatMap((intent) => intent?.operationId ?? []);
    });
    return forgetAnswers(this.server, waiting);
  }

  /** Saves everything after each call and before its answer is returned, even if the call failed halfway. */
  transport(): RpTransport {
    const calls = this.server.transport(OWNER, "preview-browser");
    const withPersist =
      <Asked, Answer>(work: (asked: Asked) => Promise<Answer>) =>
      async (asked: Asked): Promise<Answer> => {
        try {
          return await work(asked);
        } finally {
          this.persist();
        }
      };
    return {
      ...calls,
      read: withPersist(calls.read),
      generate: withPersist(calls.generate),
      continueStory: withPersist(calls.continueStory),
      editLatestUser: withPersist(calls.editLatestUser),
      editLatestAi: withPersist(calls.editLatestAi),
      deleteFrom: withPersist(calls.deleteFrom),
    };
  }

  put(story: StoredStory, data: OfflineData): void {
    this.server.rps.set(story.id, story);
    this.server.recompute(story.id);
    this.meta.set(story.id, readStoryData(data));
  }

  drop(id: string): void {
    this.server.rps.delete(id);
    this.meta.delete(id);
  }
}
