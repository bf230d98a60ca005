import { sameJson } from "../../kit/json";
import { reasonOf } from "../../kit/reason";
import { outcomeOf, type ReplyAttempt, seenIn } from "./attempts";
import type { OpenStory } from "./open-story";
import type { StoryQueue } from "./story-queue";
import type { RpBackend, RunningRequest, TurnKind } from "./types";
import { typedSince } from "./unsent-words";

/** What Retry repeats. */
export type LastAction =
  | { does: "reply"; kind: TurnKind; content: string }
  | { does: "choose"; id: string }
  | { does: "edit"; messageId: string; content: string }
  | { does: "delete"; messageId: string };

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
  /** The reply of the latest turn that the server is known to tell the story on with. */
  chosen: string | null = null;

  /** The last request for a reply that has no answer yet. */
  #attempt: ReplyAttempt | null = null;
  #confirmed = "";

  constructor(
    readonly story: OpenStory,
    readonly queue: StoryQueue,
    readonly backend: RpBackend,
  ) {}

  async refresh(): Promise<void> {
    await this.queue.read(
      () => this.backend.bundle(this.story.id),
      (loaded) => {
        this.story.take(loaded);
        this.#read();
      },
    );
  }

  /** Until the other RP has been read, the open one stays. */
  async open(id: string): Promise<void> {
    await this.queue.read(
      () => this.backend.bundle(id),
      (loaded) => {
        this.story.open(id, loaded);
        this.active = null;
        this.generationTurnId = undefined;
        this.error = null;
        this.lastAction = null;
        this.#attempt = null;
        this.#read();
      },
    );
  }

  #read(): void {
    this.opened = true;
    this.behind = false;
    this.chosen = this.story.latest?.displayedVariantId ?? null;
    this.settle();
    this.story.emit();
  }

  /** After a failure only the story itself can tell what was stored. Without a connection it has to wait. */
  async lookAgain(): Promise<void> {
    await this.refresh().catch(() => {
      this.behind = true;
    });
  }

  fail(failure: unknown, action: LastAction): void {
    this.error = reasonOf(failure, "This could not be confirmed. Please try again.");
    this.lastAction = action;
  }

  succeed(): void {
    this.error = null;
    this.lastAction = null;
  }

  /** The same words asked for again are the same request, as long as the story hasn't gone on since. */
  attempt(kind: TurnKind, content: string, newId: () => string): ReplyAttempt {
    const { turns } = this.story.rp;
    const now = seenIn(turns);
    const last = this.#attempt;
    if (last?.kind === kind && last.content === content && sameJson(last.now, now)) return last;
    return { kind, content, requestId: newId(), commands: [], before: turns, now };
  }

  /** From now on the story may come to hold what this attempt asks for. */
  ask(attempt: ReplyAttempt): ReplyAttempt {
    const commands = this.story.data.commands.map(({ id }) => id);
    this.#attempt = { ...attempt, commands };
    return this.#attempt;
  }

  /** The request whose outcome is still unknown. */
  get unanswered(): ReplyAttempt | null {
    return this.#attempt;
  }

  isConfirmed({ requestId }: ReplyAttempt): boolean {
    return this.#confirmed === requestId;
  }

  /** The reply is stored: what was sent with it has done its work, and only that. */
  confirm({ kind, content, requestId, commands }: ReplyAttempt): void {
    const { data } = this.story;
    this.#confirmed = requestId;
    this.#attempt = null;
    data.commands = data.commands.filter(({ id }) => !commands.includes(id));
    if (kind === "user") this.#forgetDraft(content);
    if (this.lastAction === null || this.lastAction.does === "reply") this.succeed();
  }

  /** Compares the last request without an answer with the story as it is now. */
  settle(): void {
    if (!this.#attempt) return;
    const { turns } = this.story.rp;
    const outcome = outcomeOf(this.#attempt, turns);
    if (outcome === "saved") this.confirm(this.#attempt);
    if (outcome === "begun") {
      if (this.#attempt?.kind === "user") this.#forgetDraft(this.#attempt.content);
      this.#attempt = { ...this.#attempt, now: seenIn(turns) };
    }
  }

  /** Words that the story holds needn't wait in the composer; any others were typed since. */
  #forgetDraft(sent: string): void {
    const { data } = this.story;
    data.draft = typedSince(data.draft, sent);
    this.story.keepDraft();
  }
}
