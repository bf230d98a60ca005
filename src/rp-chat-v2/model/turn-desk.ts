import { refusedTheRequest, wasRefused } from "../../account/refused";
import { sameJson } from "../../kit/json";
import type { Fields } from "../../kit/read";
import { reasonOf } from "../../kit/reason";
import { holdsSent, typedSince } from "../../kit/unsent-words";
import { readRp, type StoredRp } from "../../service/playing";
import { isPointless, isToldAlready, newAttempt, outcomeOf, type ReplyAttempt, seenIn } from "./attempts";
import type { LastAction } from "./last-action";
import type { LeftOver, OpenStory } from "./open-story";
import type { StoryQueue } from "./story-queue";
import type { RpBackend, RunningRequest, TurnKind } from "./types";
import { wholeAnswer } from "./whole-answer";

export const MAY_STILL_FINISH = "A reply may still finish saving. Wait for the request to finish before retrying.";

/**
 * What goes on beside the story: the request that runs, what failed last, and whether a reply that seemed to fail has
 * been stored after all. Every read of the open RP comes through here.
 */
export class TurnDesk {
  opened = false;
  active: RunningRequest | null = null;
  generationTurnId: string | undefined;
  error: string | null = null;
  lastAction: LastAction | null = null;
  /** The stored story may have changed without this page having seen it. */
  behind = false;
  /** The deletion, or the repeated change, that is on its way. What is said meanwhile comes after it. */
  cutting: Promise<unknown> | null = null;
  /** The reply of the latest turn with which the service is known to continue the story. */
  chosen: string | null = null;

  /** The last request for a reply that has no answer yet. It outlasts the page. */
  #attempt: ReplyAttempt | null = null;
  #confirmed = "";
  /** The last request that ended without the service's word. */
  #unheard = "";

  constructor(
    readonly story: OpenStory,
    readonly queue: StoryQueue,
    readonly backend: RpBackend,
  ) {}

  async cut<Result>(work: () => Promise<Result>): Promise<Result> {
    const cutting = work();
    this.cutting = cutting;
    try {
      return await cutting;
    } finally {
      if (this.cutting === cutting) this.cutting = null;
    }
  }

  async refresh(): Promise<void> {
    await this.queue.readOnce(
      async () => wholeAnswer(await readRp(this.backend, this.story.id), this.story.stored),
      (stored) => {
        this.story.take(stored);
        this.#read();
        this.story.emit();
      },
    );
  }

  /**
   * The same before something is added to the story. Until it has been read, nothing is: the latest turn here may not
   * be its latest.
   */
  catchUp(): Promise<void> {
    this.behind = true;
    return this.refresh();
  }

  /**
   * Opens an RP, together with what closed pages have left of it. Until it has been read, the one before stays open.
   */
  async open(id: string, coming?: Promise<StoredRp>): Promise<void> {
    const leftOver = await this.story.leftOver(id);
    await this.queue.read(
      () => coming ?? readRp(this.backend, id),
      (stored) => {
        if (this.opened && id === this.story.id) this.story.reload(stored);
        else this.story.open(id, stored, leftOver);
        this.#opened(leftOver);
      },
    );
  }

  #opened(leftOver: LeftOver): void {
    this.story.takeUpWords(leftOver);
    this.opened = true;
    this.active = null;
    this.generationTurnId = undefined;
    this.succeed();
    this.#attempt = this.story.attempt;
    this.#read();
    if (this.#attempt) {
      const { kind, content, requestId } = this.#attempt;
      this.#unheard = requestId;
      this.error = MAY_STILL_FINISH;
      this.lastAction = { does: "reply", kind, content };
      this.behind = true;
    }
    this.story.emit();
  }

  #read(): void {
    this.behind = false;
    this.chosen = this.story.latest?.displayedVariantId ?? null;
    this.findReply();
  }

  /** The reply is in the answer, so it shows before the story has been read again, however long that takes. */
  answered(asked: ReplyAttempt, rows: readonly Fields[]): void {
    this.story.hold(rows);
    this.queue.learnt();
    this.chosen = this.story.latest?.displayedVariantId ?? null;
    this.confirm(asked);
  }

  /** After a failure only the story itself can tell what was stored. Without a connection it has to wait. */
  async lookAgain(): Promise<void> {
    await this.refresh().catch(() => {
      this.behind = true;
    });
  }

  fail(failure: unknown, action: LastAction): void {
    this.error = reasonOf(failure, "No connection. Your words are kept.");
    this.lastAction = action;
  }

  unconfirmed(asked: ReplyAttempt, failure: unknown): void {
    if (!wasRefused(failure)) this.#unheard = asked.requestId;
    if (!wasRefused(failure) || !this.#attempt) return;
    const isRepeated = asked.requestId === this.#unheard || isToldAlready(asked);
    // Turned down at its first try, and not stored, it is nothing that another page has to wait for.
    if (!isRepeated && outcomeOf(this.#attempt, this.story.rp.turns) === "open") this.story.attempt = null;
    if (!isRepeated || !refusedTheRequest(failure)) return;
    // The service takes no request twice: a reply is asked for anew, and one to a message that the story
    // holds by itself.
    const isMessage = this.#attempt.kind === "user";
    if (isMessage && !isToldAlready(this.#attempt)) return;
    this.#wait(null);
    // The one that it has may still be written. Before another is asked for, the story tells.
    this.behind = true;
    if (isMessage) this.lastAction = { does: "reply", kind: "ai", content: "" };
  }

  /** A message that failed and was changed in the composer since is sent anew, and not repeated. */
  get isReworded(): boolean {
    const { lastAction } = this;
    if (lastAction?.does !== "reply" || lastAction.kind !== "user") return false;
    const isTold = this.#attempt?.content === lastAction.content && isToldAlready(this.#attempt);
    return !isTold && !holdsSent(this.story.data.draft, lastAction.content);
  }

  succeed(): void {
    this.error = null;
    this.lastAction = null;
  }

  /**
   * A message that is said again is the same request, whatever has been told since: it may still be on its way. So is
   * any other reply, and a first one to the message that was sent with it, as long as the story hasn't gone on.
   */
  attempt(kind: TurnKind, content: string, newId: () => string): ReplyAttempt {
    const { turns } = this.story.rp;
    const last = this.#attempt;
    const isRepeated = last?.kind === kind && last.content === content;
    if (last && isRepeated && kind === "user") return last;
    const isCompleted = isRepeated || (last && kind === "ai" && isToldAlready(last));
    if (last && isCompleted && sameJson(last.now, seenIn(turns))) return last;
    return newAttempt(kind, content, newId(), turns);
  }

  /** From now on the story may come to hold what this attempt asks for. */
  ask(attempt: ReplyAttempt): ReplyAttempt {
    const asked = { ...attempt, commands: this.story.data.commands.map(({ id }) => id) };
    this.#wait(asked);
    return asked;
  }

  #wait(attempt: ReplyAttempt | null): void {
    this.#attempt = attempt;
    this.story.attempt = attempt;
  }

  /** The request whose outcome is still unknown. */
  get unanswered(): ReplyAttempt | null {
    return this.#attempt;
  }

  isConfirmed({ requestId }: ReplyAttempt): boolean {
    return this.#confirmed === requestId;
  }

  /** The reply is stored: what was sent with it has done its work, and only that. */
  confirm(attempt: ReplyAttempt): void {
    const { kind, content, requestId, commands } = attempt;
    const { data } = this.story;
    // What follows a message that was told already may begin with the same words.
    const isNext = isToldAlready(attempt) && !holdsSent(data.draft, content);
    this.#confirmed = requestId;
    this.#wait(null);
    data.commands = data.commands.filter(({ id }) => !commands.includes(id));
    if (kind === "user" && !isNext) data.draft = typedSince(data.draft, content);
    this.story.keepDraft();
    if (this.lastAction === null || this.lastAction.does === "reply") this.succeed();
  }

  /** Compares the last request without an answer with the story as it is now. */
  findReply(): void {
    const attempt = this.#attempt;
    if (!attempt) return;
    const { turns } = this.story.rp;
    const outcome = outcomeOf(attempt, turns);
    if (outcome === "saved") this.confirm(attempt);
    if (outcome === "begun") {
      if (attempt.kind === "user" && !isToldAlready(attempt)) this.#forgetDraft(attempt.content);
      this.#wait({ ...attempt, now: seenIn(turns) });
    }
    // Asked for again, it would bring back what was deleted.
    if (outcome === "open" && isPointless(attempt, turns)) {
      this.#wait(null);
      if (this.lastAction?.does === "reply") this.succeed();
    }
  }

  /** Words that the story holds needn't wait in the composer; any others were typed since. */
  #forgetDraft(sent: string): void {
    const { data } = this.story;
    data.draft = typedSince(data.draft, sent);
    this.story.keepDraft();
  }
}
