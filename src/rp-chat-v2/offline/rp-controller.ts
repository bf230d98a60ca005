import { newId } from "../../kit/ids";
import { jsonCopy } from "../../kit/json";
import { messageOf, textOf } from "../../kit/read";
import type { ControllerState, RpController as ModelController } from "../model/types";
import { type ActiveRequest, whileActive } from "./active-request";
import { MemoryJournal, previewKey, type RecoveryJournal } from "./journal";
import { CLOSED, type OpenState, shownStory, withLatestTurn } from "./open-state";
import { PendingSteps } from "./pending-steps";
import { currentReply, type StoredReply, type StoredStory, type StoredTurn } from "./stored-story";
import { OFFLINE, type PendingContinuation, type PendingDeletion, Refused, type RpTransport } from "./transport";

export interface ControllerOptions {
  /** The time limit for a whole request with all its calls. */
  timeoutMs?: number;
  onChange?: (state: OpenState) => void;
  journal?: RecoveryJournal;
}

type Work = (request: ActiveRequest) => Promise<boolean>;
type RequestPhase = "generating" | "committing" | "saving" | "reconciling";

/**
 * The turns of the open story. The member can look through the saved replies at any time. Everything that changes the
 * story is a request, and only one can run at a time.
 *
 * A step that continues the story or deletes from it is written to the journal before it is sent. If it gets no answer,
 * the same step is sent again, if necessary by the next page, and the server applies it only once.
 */
export class RpController implements ModelController {
  readonly transport: RpTransport;
  readonly timeoutMs: number;
  readonly onChange: (state: OpenState) => void;
  readonly journal: RecoveryJournal;
  readonly instanceId = newId();
  /** Counts ids. */
  sequence = 0;
  /** Counts how often a story was opened. Answers to requests from before the last time are ignored. */
  epoch = 0;
  state: OpenState = CLOSED;
  active: ActiveRequest | null = null;
  readonly #pendingSteps: PendingSteps;

  constructor(
    transport: RpTransport,
    { timeoutMs = 1000, onChange = () => {}, journal = new MemoryJournal() }: ControllerOptions = {},
  ) {
    if (transport?.mode !== OFFLINE) throw new Error("Verified offline mock transport required");
    this.transport = transport;
    this.timeoutMs = timeoutMs;
    this.onChange = onChange;
    this.journal = journal;
    this.#pendingSteps = new PendingSteps(journal);
  }

  get pendingContinuation(): PendingContinuation | null {
    return this.#pendingSteps.continuation;
  }

  get pendingDeletion(): PendingDeletion | null {
    return this.#pendingSteps.deletion;
  }

  snapshot(): OpenState {
    return jsonCopy(this.state);
  }

  /** An error in a view must not end the request that is running. */
  notify(): void {
    try {
      this.onChange(this.state);
    } catch (failure) {
      reportError(failure);
    }
  }

  // These two are arrow functions, since screens call them without the controller.
  readonly latest = (): StoredTurn | undefined => this.state.bundle?.turns.at(-1);

  readonly generationView = () => {
    const { phase, generationTurnId } = this.state;
    const turnId = this.latest()?.id;
    return phase === "generating"
      ? { turnId: generationTurnId ?? turnId, kind: "typing" as const, showCandidate: false }
      : { turnId, kind: "candidate" as const, showCandidate: true };
  };

  /** Returns false if another story was opened in the meantime. */
  async open(rpId: string): Promise<boolean> {
    const overtaken = this.active;
    this.cancel();
    this.epoch += 1;
    const { epoch } = this;
    if (overtaken) this.#end(overtaken);
    const bundle = await this.transport.read(rpId);
    if (epoch !== this.epoch) return false;
    this.#pendingSteps.takeOver(rpId);
    this.state = { ...CLOSED, phase: this.#restingPhase(), ...shownStory(bundle, this.journal) };
    this.notify();
    return true;
  }

  requireIdle(): void {
    if (!this.state.bundle) throw new Error("Open an RP first");
    if (this.active) throw new Error("Request already active");
    if (this.pendingDeletion) throw new Error("Reconcile pending deletion first");
  }

  requireIdleForDeletion(): void {
    if (!this.state.bundle || this.active) throw new Error("Open idle RP required");
    if (this.pendingContinuation) throw new Error(RECONCILE_FIRST);
  }

  /** Nothing may change the latest turn while a step without an answer is still to be repeated. */
  requireSettled(): void {
    this.requireIdle();
    if (this.pendingContinuation) throw new Error(RECONCILE_FIRST);
  }

  /** Shows another saved reply at once. This sends no request, and commits nothing. */
  async selectVariant(id: string): Promise<void> {
    this.requireSettled();
    const turn = this.latest();
    if (!turn || turn.committedVariantId !== null) throw new Error("Only latest provisional turn may change");
    if (!currentReply(turn, id)) throw new Error("Variant missing or stale for current prompt");
    const { id: turnId, promptRevision } = turn;
    this.journal.put(previewKey(this.#story.id), { turnId, promptRevision, id });
    this.#display(id);
    this.#change({ error: null });
  }

  cancel(): void {
    this.active?.abort.abort();
  }

  /**
   * Asks for another reply to the latest turn. `message` is the turn's own message, if it is still in the composer as
   * well. `done` is called as soon as the story has the reply.
   */
  async regenerate(message = "", done = () => {}): Promise<boolean> {
    this.requireSettled();
    const turn = this.latest();
    if (!turn || turn.committedVariantId !== null) throw new Error("Only latest provisional turn may regenerate");
    const { id: turnId, promptRevision } = turn;
    const rpId = this.#story.id;
    return this.#request(
      "generating",
      async (request) => {
        const { signal } = request.abort;
        const reply = await this.transport.generate({
          rpId,
          turnId,
          promptRevision,
          requestId: request.id,
          signal,
        });
        if (!this.#isCurrent(request)) return false;
        if (!isReply(reply) || reply.promptRevision !== promptRevision) throw new Error("Invalid saved candidate");
        const known = turn.variants.some(({ id }) => id === reply.id);
        this.#changeLatest({ variants: known ? turn.variants : [...turn.variants, reply] });
        this.#display(reply.id);
        // The next page has to show the new reply, too, and not one that was chosen earlier.
        this.journal.remove(previewKey(rpId));
        done();
        return true;
      },
      { message, generationTurnId: turnId },
    );
  }

  /**
   * Commits the shown reply and asks for the next one. After a failure, the same step is repeated. `done` is called
   * when the story has the reply, and before the journal forgets the step.
   */
  async continueStory(
    { kind = "ai", content = "" }: { kind?: "ai" | "user"; content?: string } = {},
    done = () => {},
  ): Promise<boolean> {
    this.requireIdle();
    if ((kind !== "ai" && kind !== "user") || (kind === "user" && !content.trim())) {
      throw new Error("Invalid continuation");
    }
    const pending = this.pendingContinuation ?? this.#newContinuation(kind, content);
    if (pending.kind !== kind || pending.content !== content) {
      throw new Error("Retry the pending continuation unchanged");
    }
    const { rpId, operationId } = pending;
    const message = kind === "user" ? content : "";
    return this.#request(
      "committing",
      async (request) => {
        const { signal } = request.abort;
        const { nextTurnId, derivationStatus } = await this.#sendStep(request, rpId, () =>
          this.transport.continueStory(pending),
        );
        if (!this.#isCurrent(request)) return false;
        this.#change({ phase: "generating", derivationStatus, generationTurnId: nextTurnId });
        const reply = await this.transport.generate({
          rpId,
          turnId: nextTurnId,
          promptRevision: 0,
          requestId: `${operationId}:generate`,
          signal,
        });
        if (!this.#isCurrent(request)) return false;
        if (!isReply(reply)) throw new Error("Invalid continuation candidate");
        const bundle = await this.transport.read(rpId);
        if (!this.#isCurrent(request)) return false;
        this.#take(bundle);
        done();
        this.#settle(rpId);
        return true;
      },
      { message },
    );
  }

  editLatestUser(content: string): Promise<boolean> {
    return this.#edit((request) => this.transport.editLatestUser(request), content);
  }

  editLatestAi(content: string): Promise<boolean> {
    return this.#edit((request) => this.transport.editLatestAi(request), content);
  }

  /** Deletes a message and all that follow it. After a failure, the same step is repeated. */
  async deleteFrom(messageId: string, { confirmed = false } = {}): Promise<boolean> {
    this.requireIdleForDeletion();
    if (!confirmed) throw new Error("Delete-from-here requires explicit confirmation");
    const { id: rpId, revision: expectedRevision } = this.#story;
    const pending = this.pendingDeletion ?? {
      rpId,
      messageId,
      expectedRevision,
      operationId: this.#nextId("delete"),
    };
    if (pending.messageId !== messageId) throw new Error("Retry pending deletion unchanged");
    this.#pendingSteps.toDelete(pending);
    return this.#request("reconciling", async (request) => {
      const bundle = await this.#sendStep(request, rpId, () => this.transport.deleteFrom(pending));
      if (!this.#isCurrent(request)) return false;
      this.#settle(rpId);
      this.#take(bundle);
      return true;
    });
  }

  async #edit(send: (edit: Parameters<RpTransport["editLatestUser"]>[0]) => Promise<StoredStory>, content: string) {
    this.requireSettled();
    const { id: rpId, revision: expectedRevision } = this.#story;
    const turnId = this.latest()?.id ?? "";
    return this.#request("saving", async (request) => {
      const bundle = await send({ rpId, turnId, content, expectedRevision });
      if (!this.#isCurrent(request)) return false;
      this.journal.remove(previewKey(rpId));
      this.#take(bundle);
      return true;
    });
  }

  #newContinuation(kind: PendingContinuation["kind"], content: string): PendingContinuation {
    const turn = this.latest();
    const shown = turn && currentReply(turn, turn.displayedVariantId);
    if (!shown) throw new Error("Choose a valid current candidate");
    const { id: rpId, revision: expectedRevision } = this.#story;
    return this.#pendingSteps.toContinue({
      operationId: this.#nextId("continue"),
      rpId,
      expectedRevision,
      turnId: turn.id,
      variantId: shown.id,
      promptRevision: turn.promptRevision,
      kind,
      content,
    });
  }

  /**
   * Sends a step. If it is refused, nothing of it was done: then it is given up, and the story is read again. After any
   * other failure it stays in the journal, to be repeated.
   */
  async #sendStep<Answer>(request: ActiveRequest, rpId: string, send: () => Promise<Answer>): Promise<Answer> {
    try {
      return await send();
    } catch (failure) {
      if (failure instanceof Refused && this.#isCurrent(request)) {
        this.#pendingSteps.settle(rpId);
        const bundle = await this.transport.read(rpId).catch(() => null);
        if (bundle && this.#isCurrent(request)) this.#take(bundle);
      }
      throw failure;
    }
  }

  /** Forgets a step that is done, and which reply the member had chosen to see before it. */
  #settle(rpId: string): void {
    this.#pendingSteps.settle(rpId);
    this.journal.remove(previewKey(rpId));
  }

  /** Runs a request. Returns false if it failed, took too long or was cancelled, or if another story is open now. */
  async #request(phase: RequestPhase, work: Work, shown: { message?: string; generationTurnId?: string } = {}) {
    const { message = "", generationTurnId } = shown;
    const abort = new AbortController();
    const request: ActiveRequest = { id: this.#nextId("client"), epoch: this.epoch, abort, timedOut: false, message };
    this.active = request;
    this.#change({ phase, error: null, generationTurnId });

    try {
      const isDone = await whileActive(request, this.timeoutMs, () => work(request));
      return isDone && this.#isCurrent(request);
    } catch (failure) {
      if (request.epoch === this.epoch) {
        this.state = { ...this.state, error: messageOf(failure, "Something went wrong. Please try again.") };
      }
      return false;
    } finally {
      this.#end(request);
    }
  }

  #end(request: ActiveRequest): void {
    if (this.active !== request) return;
    this.active = null;
    this.#change({ phase: this.#restingPhase(), generationTurnId: undefined });
  }

  #restingPhase(): ControllerState["phase"] {
    return this.#pendingSteps.isWaiting ? "recovery-required" : "provisional";
  }

  /** Whether a request may still change the story. Its work goes on even after the request was ended. */
  #isCurrent({ epoch, abort }: ActiveRequest): boolean {
    return epoch === this.epoch && !abort.signal.aborted;
  }

  #change(change: Partial<OpenState>): void {
    this.state = { ...this.state, ...change };
    this.notify();
  }

  #take(bundle: StoredStory): void {
    this.state = { ...this.state, ...shownStory(bundle, this.journal) };
  }

  #display(displayedVariantId: string | null): void {
    this.#changeLatest({ displayedVariantId });
  }

  #changeLatest(change: Partial<StoredTurn>): void {
    this.state = { ...this.state, bundle: withLatestTurn(this.#story, change) };
  }

  get #story(): StoredStory {
    const { bundle } = this.state;
    if (!bundle) throw new Error("Open an RP first");
    return bundle;
  }

  #nextId(kind: "client" | "continue" | "delete"): string {
    this.sequence += 1;
    return [kind, this.transport.clientId, this.instanceId, this.sequence].join(":");
  }
}

const RECONCILE_FIRST = "Reconcile accepted continuation first";

const isReply = ({ id, content }: StoredReply): boolean => textOf(id) !== "" && textOf(content).trim() !== "";
