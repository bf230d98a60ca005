import { messageOf } from "../../kit/read";
import { commitReply, cutFrom, statusOf, withFacts, withReply } from "./canon";
import { type CandidateProvider, candidateIn, type GenerationEntry, resultOf, writeSyntheticReply } from "./generation";
import {
  currentReply,
  type DerivedFact,
  type OutboxJob,
  type StoredReply,
  type StoredStory,
  type StoredTurn,
} from "./stored-story";
import {
  type ContinuationAck,
  type EditRequest,
  type GenerateRequest,
  OFFLINE,
  type PendingContinuation,
  type PendingDeletion,
  Refused,
  type RpTransport,
} from "./transport";

/** The answer to a step, kept for as long as the step may be repeated. */
export interface OperationReceipt {
  /** The whole step as text. The same id with another text isn't a repeat, and is refused. */
  readonly fingerprint: string;
  readonly response: ContinuationAck | StoredStory;
}

/**
 * Plays the service for stories that are kept in the browser, and enforces the rules whatever a client sends: only its
 * owner can use a story, only the latest turn can change, each step is applied once, and a turn gets one reply at a
 * time.
 */
export class MockServer {
  readonly rps: Map<string, StoredStory>;
  readonly calls: string[] = [];
  readonly receipts = new Map<string, OperationReceipt>();
  readonly generation = new Map<string, GenerationEntry>();
  /** The last number given to a new id. */
  serial = 0;
  /** Faults that can be switched on to try them out. The last two happen only once. */
  failDerivation = false;
  failBeforeSave = false;
  loseContinuationAck = false;
  loseDeletionAck = false;

  constructor(
    seeds: readonly StoredStory[],
    readonly provider: CandidateProvider = writeSyntheticReply,
  ) {
    this.rps = new Map(seeds.map((story) => [story.id, withFacts(story)]));
  }

  /** The calls that a client can make for a member. */
  transport(actor: string, clientId: string): RpTransport {
    if (!actor || !clientId) throw new Error("Mock actor and unique client ID required");
    return {
      mode: OFFLINE,
      clientId,
      read: (rpId) => this.read(actor, rpId),
      generate: (request) => this.generate(actor, request),
      continueStory: (intent) => this.continueStory(actor, intent),
      editLatestUser: (edit) => this.editLatestUser(actor, edit),
      editLatestAi: (edit) => this.editLatestAi(actor, edit),
      deleteFrom: (intent) => this.deleteFrom(actor, intent),
    };
  }

  async read(actor: string, rpId: string): Promise<StoredStory> {
    this.calls.push("read");
    return this.owned(actor, rpId);
  }

  async generate(actor: string, request: GenerateRequest): Promise<StoredReply> {
    this.calls.push("generate");
    const { rpId, turnId, promptRevision, requestId, signal } = request;
    const story = this.owned(actor, rpId);
    const turn = latest(story, turnId);
    if (turn.committedVariantId !== null || turn.promptRevision !== promptRevision) {
      throw new Refused("Stale or committed generation target");
    }
    if (signal.aborted) throw new Refused("Generation cancelled");

    const key = [actor, rpId, requestId].join(":");
    const binding = JSON.stringify({ turnId, promptRevision });
    const known = this.generation.get(key);
    if (known) return resultOf(known, binding, story, turn);
    const isBusy = [...this.generation.values()].some(
      (entry) => entry.pending && entry.rpId === rpId && entry.turnId === turnId,
    );
    if (isBusy) throw new Refused("Generation already active for turn");

    const entry: GenerationEntry = { rpId, turnId, binding, pending: true, revision: story.revision };
    this.generation.set(key, entry);
    try {
      const written: unknown = await this.provider({ rpId, turnId, prompt: turn.prompt, signal });
      if (signal.aborted) throw new Refused("Generation cancelled");
      // Another client may have changed the story while the reply was being written.
      const now = this.owned(actor, rpId);
      const target = latest(now, turnId);
      if (now.revision !== story.revision || target.committedVariantId !== null) {
        throw new Refused("Stale generation result");
      }
      const { content, events } = candidateIn(written);
      if (this.failBeforeSave) throw new Refused("Synthetic persistence failure");
      const id = this.#newId("mock-variant", now);
      const result: StoredReply = { id, promptRevision, content, events, requestId };
      this.rps.set(rpId, withReply(now, turnId, result));
      this.generation.set(key, { ...entry, pending: false, result });
      return result;
    } catch (failure) {
      this.generation.delete(key);
      throw failure;
    }
  }

  async continueStory(actor: string, intent: PendingContinuation): Promise<ContinuationAck> {
    this.calls.push("continue");
    const story = this.owned(actor, intent.rpId);
    const { key, known } = this.receipt(actor, "continue", intent);
    if (known) return known.response as ContinuationAck;
    guardRevision(story, intent.expectedRevision);
    const turn = latest(story, intent.turnId);
    if (turn.committedVariantId !== null || turn.promptRevision !== intent.promptRevision) {
      throw new Refused("Cannot commit stale or finalized turn");
    }
    if (!currentReply(turn, intent.variantId)) throw new Refused("Candidate missing or stale");
    if (!isContinuation(intent)) throw new Refused("Invalid continuation");

    const nextTurnId = this.#newId("mock-turn", story);
    const messageId = intent.kind === "user" ? this.#newId("mock-user", story) : "";
    const after = commitReply(story, intent, { id: nextTurnId, messageId });
    const response: ContinuationAck = { nextTurnId, revision: after.revision, derivationStatus: "pending" };
    this.rps.set(story.id, after);
    this.receipts.set(key, { fingerprint: JSON.stringify(intent), response });
    if (this.loseContinuationAck) {
      this.loseContinuationAck = false;
      throw new Error("Synthetic lost continuation acknowledgement");
    }
    return response;
  }

  async deleteFrom(actor: string, intent: PendingDeletion): Promise<StoredStory> {
    this.calls.push("delete");
    const story = this.owned(actor, intent.rpId);
    const { key, known } = this.receipt(actor, "delete", intent);
    if (known) return known.response as StoredStory;
    guardRevision(story, intent.expectedRevision);
    const response = cutFrom(story, intent);
    this.rps.set(story.id, response);
    this.receipts.set(key, { fingerprint: JSON.stringify(intent), response });
    if (this.loseDeletionAck) {
      this.loseDeletionAck = false;
      throw new Error("Synthetic lost deletion acknowledgement");
    }
    return response;
  }

  /** Changes the member's message. Its replies so far answered the old text, so none of them can be chosen any more. */
  async editLatestUser(actor: string, { rpId, turnId, content, expectedRevision }: EditRequest): Promise<StoredStory> {
    this.calls.push("edit");
    const story = this.owned(actor, rpId);
    guardRevision(story, expectedRevision);
    const turn = latest(story, turnId);
    if (turn.committedVariantId !== null || !turn.prompt || !content.trim()) {
      throw new Refused("Only immediately preceding user prompt can be edited");
    }
    const edited: StoredTurn = {
      ...turn,
      prompt: { ...turn.prompt, content },
      promptRevision: turn.promptRevision + 1,
      displayedVariantId: null,
    };
    return this.#put({
      ...story,
      revision: story.revision + 1,
      turns: story.turns.map((each) => (each === turn ? edited : each)),
    });
  }

  /** Adds the member's wording as another reply. No facts follow from it. */
  async editLatestAi(actor: string, { rpId, turnId, content, expectedRevision }: EditRequest): Promise<StoredStory> {
    this.calls.push("edit-ai");
    const story = this.owned(actor, rpId);
    guardRevision(story, expectedRevision);
    const turn = latest(story, turnId);
    if (turn.committedVariantId !== null || !content.trim()) {
      throw new Refused("Only latest provisional AI turn can be edited");
    }
    const id = this.#newId("mock-edited", story);
    const reply: StoredReply = { id, content, promptRevision: turn.promptRevision, events: [], editedBy: actor };
    return this.#put({ ...withReply(story, turnId, reply), revision: story.revision + 1 });
  }

  /** Works out the facts that follow from a reply, which has to be committed. */
  async analyzeTurn(actor: string, rpId: string, variantId: string): Promise<readonly DerivedFact[]> {
    this.calls.push("analyze");
    const story = this.owned(actor, rpId);
    if (!story.turns.some(({ committedVariantId }) => committedVariantId === variantId)) {
      throw new Refused("Provisional or rejected variant cannot be analyzed");
    }
    if (this.failDerivation) throw new Refused("Synthetic derivation failure");
    return this.recompute(rpId).derived;
  }

  /** Analyses the replies that were committed since the last time. If one fails, it is tried again the next time. */
  async drainOutbox(actor: string, rpId: string): Promise<StoredStory> {
    for (const job of this.owned(actor, rpId).outbox) {
      if (job.status !== "pending") continue;
      const done = await this.analyzeTurn(actor, rpId, job.variantId).then(
        (): Partial<OutboxJob> => ({ status: "completed" }),
        (failure: unknown): Partial<OutboxJob> => ({ error: messageOf(failure, "Derivation failed") }),
      );
      const story = this.owned(actor, rpId);
      const { id: jobId, turnId, variantId, revision } = job;
      const isNew = done.status === "completed" && !story.activity.some((row) => row.jobId === jobId);
      this.#put({
        ...story,
        outbox: story.outbox.map((each) => (each.id === jobId ? { ...each, ...done } : each)),
        activity: isNew
          ? [...story.activity, { type: "derive", actor: "AI", jobId, turnId, variantId, revision }]
          : story.activity,
      });
    }
    const story = this.owned(actor, rpId);
    return this.#put({ ...story, derivationStatus: statusOf(story.outbox) });
  }

  recompute(rpId: string): StoredStory {
    const story = this.rps.get(rpId);
    if (!story) throw new Refused(NOT_ACCESSIBLE);
    return this.#put(withFacts(story));
  }

  owned(actor: string, rpId: string): StoredStory {
    const story = this.rps.get(rpId);
    if (story?.owner !== actor) throw new Refused(NOT_ACCESSIBLE);
    return story;
  }

  /** Finds the answer that an earlier try of the same step was given. */
  receipt(actor: string, name: "continue" | "delete", intent: { operationId: string }) {
    const key = [actor, name, intent.operationId].join(":");
    const known = this.receipts.get(key);
    if (known && known.fingerprint !== JSON.stringify(intent)) {
      throw new Refused("Idempotency key reused for different operation");
    }
    return { key, known };
  }

  #put(story: StoredStory): StoredStory {
    this.rps.set(story.id, story);
    return story;
  }

  /** A story from another browser may have the next number already. */
  #newId(kind: string, { turns }: StoredStory): string {
    const taken = new Set(turns.flatMap((turn) => [turn.id, turn.prompt?.id, ...turn.variants.map(({ id }) => id)]));
    do this.serial += 1;
    while (taken.has(`${kind}:${this.serial}`));
    return `${kind}:${this.serial}`;
  }
}

/** Also said of a story that belongs to another member, so that nobody learns whether it exists. */
const NOT_ACCESSIBLE = "RP not accessible";

function latest({ turns }: StoredStory, turnId: string): StoredTurn {
  const turn = turns.at(-1);
  if (turn?.id !== turnId) throw new Refused("Only latest turn is eligible");
  return turn;
}

function guardRevision({ revision }: StoredStory, expected: number): void {
  if (revision !== expected) throw new Refused("Revision conflict; authoritative reload required");
}

const isContinuation = ({ kind, content }: PendingContinuation): boolean =>
  kind === "ai" || (kind === "user" && content.trim() !== "");
