import { refusedTheRequest, wasRefused } from "../../account/refused";
import { holdsSent, typedSince } from "../../kit/composer-draft";
import { sameJson } from "../../kit/json";
import type { Fields } from "../../kit/read";
import { reasonOf } from "../../kit/reason";
import { readRp, type StoredRp } from "../../service/playing";
import { isForDeletedTurn, isMessageStored, latestTurnIds, newAttempt, outcomeOf, type ReplyAttempt } from "./attempts";
import type { LastAction } from "./last-action";
import type { LeftOver, OpenStory } from "./open-story";
import type { StoryQueue } from "./story-queue";
import type { RpBackend, RunningRequest, TurnKind } from "./types";
import { wholeAnswer } from "./whole-answer";

export const MAY_STILL_FINISH = "A reply may still finish saving. Wait for the request to finish before retrying.";

/**
 * Keeps track of what is being done to the open RP. `OpenStory` has the story itself. This has the request that is
 * running (`active`), what has failed, and what Retry would repeat (`lastAction`).
 *
 * Most of it deals with replies whose request seemed to fail. The service may have stored them all the same, and only
 * the story can tell (see attempts.ts). This is what happens to a request for a reply:
 *
 * 1. `attemptFor` decides whether it is a new one, or repeats the last one and has to keep its id.
 * 2. `rememberAttempt` remembers it, also on the device, before it is sent.
 * 3. If the answer arrives, `showAnswer` shows the reply, and `confirm` clears the composer.
 * 4. If not, the attempt stays. Each time the story is read again, `findReply` looks for the reply in it, and confirms
 *    the attempt as soon as it is there.
 *
 * After a failure the stored story may have changed without this page having seen it. Then `isStale` is true, and the
 * story has to be read before anything is added to it.
 */
export class RequestTracker {
  opened = false;
  active: RunningRequest | null = null;
  generationTurnId: string | undefined;
  error: string | null = null;
  lastAction: LastAction | null = null;
  /** The stored story may have changed without this page having seen it. */
  isStale = false;
  /** The deletion, or the change repeated by Retry, that is being sent. A message has to wait for it. */
  blockingChange: Promise<unknown> | null = null;
  /** The reply of the latest turn that is selected on the service. The story continues from it. */
  selectedReplyId: string | null = null;

  /** The last request for a reply whose outcome isn't known yet. */
  #attempt: ReplyAttempt | null = null;
  /** The id of the last request whose reply is known to be stored. */
  #confirmed = "";
  /** The id of the last request that ended without an answer: it may have been carried out. */
  #unansweredRequestId = "";

  constructor(
    readonly story: OpenStory,
    readonly queue: StoryQueue,
    readonly backend: RpBackend,
  ) {}

  /** Runs a deletion or a repeated change. Messages that are sent in the meantime wait until it is done. */
  async holdMessagesDuring<Result>(work: () => Promise<Result>): Promise<Result> {
    const change = work();
    this.blockingChange = change;
    try {
      return await change;
    } finally {
      if (this.blockingChange === change) this.blockingChange = null;
    }
  }

  async refresh(): Promise<void> {
    await this.queue.readOnce(
      async () => wholeAnswer(await readRp(this.backend, this.story.id), this.story.stored),
      (stored) => {
        this.story.refresh(stored);
        this.#updateFromStory();
        this.story.emit();
      },
    );
  }

  /**
   * Like `refresh`, but if it fails, nothing is added to the story before it has been read: the latest turn here may no
   * longer be the latest one there.
   */
  forceRefresh(): Promise<void> {
    this.isStale = true;
    return this.refresh();
  }

  /** Opens an RP with everything that closed pages have left unsaved. The one before stays open until it is read. */
  async open(id: string, reading?: Promise<StoredRp>): Promise<void> {
    const leftOver = await this.story.leftOver(id);
    await this.queue.read(
      () => reading ?? readRp(this.backend, id),
      (stored) => {
        if (this.opened && id === this.story.id) this.story.reload(stored);
        else this.story.open(id, stored, leftOver);
        this.#beginStory(leftOver);
      },
    );
  }

  #beginStory(leftOver: LeftOver): void {
    this.story.takeOverDrafts(leftOver);
    this.opened = true;
    this.active = null;
    this.generationTurnId = undefined;
    this.clearFailure();
    this.#attempt = this.story.attempt;
    this.#updateFromStory();
    if (this.#attempt) {
      const { kind, content, requestId } = this.#attempt;
      this.#unansweredRequestId = requestId;
      this.error = MAY_STILL_FINISH;
      this.lastAction = { does: "reply", kind, content };
      this.isStale = true;
    }
    this.story.emit();
  }

  #updateFromStory(): void {
    this.isStale = false;
    this.selectedReplyId = this.story.latest?.displayedVariantId ?? null;
    this.findReply();
  }

  /** Shows the reply at once. The answer has its `rows`, so there is no need to wait until the story is read again. */
  showAnswer(asked: ReplyAttempt, rows: readonly Fields[]): void {
    this.story.addMessages(rows);
    this.queue.invalidateReads();
    this.selectedReplyId = this.story.latest?.displayedVariantId ?? null;
    this.confirm(asked);
  }

  /** Reads the story to find out what was stored. If that fails, too, it is read before the next request. */
  async tryRefresh(): Promise<void> {
    await this.refresh().catch(() => {
      this.isStale = true;
    });
  }

  fail(failure: unknown, action: LastAction): void {
    this.error = reasonOf(failure, "No connection. What you wrote won’t be lost.");
    this.lastAction = action;
  }

  /** Decides, after a request has failed, whether its attempt can be repeated. */
  reviewFailedAttempt(asked: ReplyAttempt, failure: unknown): void {
    if (!wasRefused(failure)) this.#unansweredRequestId = asked.requestId;
    if (!wasRefused(failure) || !this.#attempt) return;
    const isRepeated = asked.requestId === this.#unansweredRequestId || isMessageStored(asked);
    // It was refused at the first try, so nothing of it can arrive later: the next page needn't know of it.
    if (!isRepeated && outcomeOf(this.#attempt, this.story.rp.turns) === "open") this.story.attempt = null;
    if (!isRepeated || !refusedTheRequest(failure)) return;
    // The service refuses to take the same request twice. So this attempt is given up, unless its message may still
    // arrive, and Retry makes a new one. If the message is stored already, the new one asks only for the reply.
    const isMessage = this.#attempt.kind === "user";
    if (isMessage && !isMessageStored(this.#attempt)) return;
    this.#setAttempt(null);
    // The first request may still be running on the service. So the story is read before another one is sent.
    this.isStale = true;
    if (isMessage) this.lastAction = { does: "reply", kind: "ai", content: "" };
  }

  /** Whether the member has changed the message that failed: then Retry would send the old text. */
  get isReworded(): boolean {
    const { lastAction } = this;
    if (lastAction?.does !== "reply" || lastAction.kind !== "user") return false;
    const isInStory = this.#attempt?.content === lastAction.content && isMessageStored(this.#attempt);
    return !isInStory && !holdsSent(this.story.data.draft, lastAction.content);
  }

  clearFailure(): void {
    this.error = null;
    this.lastAction = null;
  }

  /**
   * Returns the attempt for a request: the last one, if this repeats it, or else a new one.
   *
   * The same message is always a repeat, even if the story has gone on, since the first try may still arrive. A request
   * without a message is only a repeat as long as the latest turn is the same. That includes asking for the reply to a
   * message which the last attempt has stored without one.
   */
  attemptFor(kind: TurnKind, content: string, newId: () => string): ReplyAttempt {
    const { turns } = this.story.rp;
    const last = this.#attempt;
    const isRepeated = last?.kind === kind && last.content === content;
    if (last && isRepeated && kind === "user") return last;
    const isCompleted = isRepeated || (last && kind === "ai" && isMessageStored(last));
    if (last && isCompleted && sameJson(last.now, latestTurnIds(turns))) return last;
    return newAttempt(kind, content, newId(), turns);
  }

  /** Remembers an attempt that is about to be sent, with the hidden commands that go with it. */
  rememberAttempt(attempt: ReplyAttempt): ReplyAttempt {
    const asked = { ...attempt, commands: this.story.data.commands.map(({ id }) => id) };
    this.#setAttempt(asked);
    return asked;
  }

  #setAttempt(attempt: ReplyAttempt | null): void {
    this.#attempt = attempt;
    this.story.attempt = attempt;
  }

  get unanswered(): ReplyAttempt | null {
    return this.#attempt;
  }

  isConfirmed({ requestId }: ReplyAttempt): boolean {
    return this.#confirmed === requestId;
  }

  /** Notes that the reply is stored. Removes what was sent from the composer and the commands, but nothing newer. */
  confirm(attempt: ReplyAttempt): void {
    const { kind, content, requestId, commands } = attempt;
    const { data } = this.story;
    // If the message was in the story already, the composer has the next one. That may begin with the same words.
    const isNext = isMessageStored(attempt) && !holdsSent(data.draft, content);
    this.#confirmed = requestId;
    this.#setAttempt(null);
    data.commands = data.commands.filter(({ id }) => !commands.includes(id));
    if (kind === "user" && !isNext) data.draft = typedSince(data.draft, content);
    this.story.keepDraft();
    if (this.lastAction === null || this.lastAction.does === "reply") this.clearFailure();
  }

  /** Checks whether the story, as it was just read, has the reply whose outcome isn't known yet. */
  findReply(): void {
    const attempt = this.#attempt;
    if (!attempt) return;
    const { turns } = this.story.rp;
    const outcome = outcomeOf(attempt, turns);
    if (outcome === "saved") this.confirm(attempt);
    if (outcome === "begun") {
      if (attempt.kind === "user" && !isMessageStored(attempt)) this.#forgetDraft(attempt.content);
      this.#setAttempt({ ...attempt, now: latestTurnIds(turns) });
    }
    // What it was meant for has been deleted. Another try would bring that back.
    if (outcome === "open" && isForDeletedTurn(attempt, turns)) {
      this.#setAttempt(null);
      if (this.lastAction?.does === "reply") this.clearFailure();
    }
  }

  /** Removes a sent message from the composer once it is in the story. What was typed since stays. */
  #forgetDraft(sent: string): void {
    const { data } = this.story;
    data.draft = typedSince(data.draft, sent);
    this.story.keepDraft();
  }
}
