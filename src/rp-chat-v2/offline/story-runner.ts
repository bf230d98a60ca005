import { typedSince } from "../../kit/composer-draft";
import { newId } from "../../kit/ids";
import { sameJson } from "../../kit/json";
import { latestTurnIds } from "../model/attempts";
import { type LastAction, retryStatus } from "../model/last-action";
import type { TurnKind } from "../model/types";
import { noteActivity } from "./activity-log";
import { reconcileRows, replyFacts } from "./automatic-rows";
import { emptyTurn } from "./canon";
import type { OfflineStories } from "./offline-stories";
import { RpController } from "./rp-controller";
import { OWNER } from "./sample-story";
import type { StoredStory } from "./stored-story";

/** In milliseconds, for one reply with all the calls that it takes. */
const REPLY_TIMEOUT = 4000;

/** Plays the open story: asks for replies, repeats what failed, and works out the facts that follow. */
export class StoryRunner {
  readonly controller: RpController;
  /** What failed last. */
  lastAction: LastAction | null = null;
  readonly #stories: OfflineStories;
  readonly #saveAndDraw: () => void;

  constructor(stories: OfflineStories, saveAndDraw: () => void) {
    this.#stories = stories;
    this.#saveAndDraw = saveAndDraw;
    const { journal } = stories;
    this.controller = new RpController(stories.transport(), {
      timeoutMs: REPLY_TIMEOUT,
      journal,
      onChange: saveAndDraw,
    });
  }

  /** Returns false if another story was opened in the meantime. */
  async open(rpId: string): Promise<boolean> {
    this.lastAction = null;
    if (!(await this.controller.open(rpId))) return false;
    const { pendingSend } = this.#stories.data;
    const latest = this.controller.latest();
    // The last page may have ended after the reply was stored, and before the composer was cleared.
    const isInStory =
      pendingSend !== undefined && latest?.prompt?.content === pendingSend && latest.variants.length > 0;
    if (isInStory) this.#clearSentDraft(pendingSend);
    reconcileRows(this.#stories.data, this.#stories.story);
    return true;
  }

  get unanswered(): string | undefined {
    const { pendingContinuation: asked } = this.controller;
    const words = asked?.kind === "user" ? asked.content : this.#stories.data.pendingSend;
    const latest = this.controller.latest();
    return latest?.prompt?.content === words && latest?.variants.length === 0 ? words : undefined;
  }

  /** Throws, and changes nothing, if this isn't possible now. */
  async run(kind: TurnKind, content: string): Promise<boolean> {
    const { pendingContinuation, state } = this.controller;
    // The first reply to the latest turn is still missing. So this repeats the request for it.
    const isMissing = pendingContinuation && state.bundle?.turns.at(-1)?.variants.length === 0;
    if (kind === "regenerate" && isMissing) return this.run(pendingContinuation.kind, pendingContinuation.content);
    const before = this.lastAction;
    const known = new Map(this.#stories.story.derived.map(({ key, value }) => [key, value]));
    let isDone: boolean;
    try {
      isDone = await this.#reply(kind, content);
    } catch (refusal) {
      this.lastAction = before;
      throw refusal;
    }
    if (isDone) await this.#finishReply(known);
    this.#saveAndDraw();
    return isDone;
  }

  #reply(kind: TurnKind, content: string): Promise<boolean> {
    const { controller } = this;
    controller.requireIdle();
    const isNew = controller.pendingContinuation === null;
    this.lastAction = { does: "reply", kind, content };
    // A message that has its turn already only needs its first reply.
    const isWaiting = isNew && kind === "user" && this.unanswered === content;
    if (kind === "regenerate" || isWaiting) return this.#regenerate();
    if (isNew && controller.latest()?.committedVariantId !== null) return this.#openTurn(kind, content);
    return controller.continueStory({ kind, content }, () => this.#clearSentDraft(content));
  }

  #regenerate(): Promise<boolean> {
    const { pendingSend = "" } = this.#stories.data;
    return this.controller.regenerate(pendingSend, () => this.#clearSentDraft(pendingSend));
  }

  /** Adds a turn to a story whose last reply is committed already. */
  async #openTurn(kind: "user" | "ai", content: string): Promise<boolean> {
    if (kind === "user" && !content.trim()) throw new Error("Invalid continuation");
    const { story, data, server } = this.#stories;
    const prompt = kind === "user" ? { id: `preview-user:${newId()}`, content } : null;
    const turns = [...story.turns, emptyTurn(`preview-turn:${newId()}`, prompt)];
    server.rps.set(story.id, { ...story, turns, revision: story.revision + 1 });
    if (kind === "user") data.pendingSend = content;
    this.#stories.persist();
    this.lastAction = { does: "reply", kind: "regenerate", content: "" };
    return (await this.controller.open(story.id)) && this.#regenerate();
  }

  /** Removes a message from the composer once the story has it. Both are saved together. */
  #clearSentDraft(words: string): void {
    const { data } = this.#stories;
    this.lastAction = null;
    if (words) data.draft = typedSince(data.draft, words);
    delete data.pendingSend;
    this.#stories.persist();
  }

  /** Works out the facts that follow from the replies that were committed. */
  async deriveFacts(): Promise<StoredStory> {
    const { server, activeId, data } = this.#stories;
    const story = await server.drainOutbox(OWNER, activeId);
    const { derivationStatus } = story;
    reconcileRows(data, story);
    this.controller.state = { ...this.controller.state, derivationStatus };
    return story;
  }

  async #finishReply(known: ReadonlyMap<string, unknown>): Promise<void> {
    const story = await this.deriveFacts();
    const { data } = this.#stories;
    // A hidden command applies to one reply only.
    const used = new Set(data.lastRequest?.directions.map(({ id }) => id));
    data.commands = data.commands.filter(({ id }) => !used.has(id));
    for (const { key, value, sourceTurnId: turnId, sourceVariantId } of replyFacts(story)) {
      const isNoted = data.activity.some((row) => row.key === key && row.sourceVariantId === sourceVariantId);
      if (isNoted || (known.has(key) && sameJson(known.get(key), value))) continue;
      const type = key.startsWith("presence:") ? "On Scene updated" : "Story time advanced";
      const source = { actor: "AI", key, variantId: sourceVariantId, sourceVariantId, turnId };
      noteActivity(data, type, known.get(key) ?? "Unspecified", value, source);
    }
  }

  /** A step that got no answer comes first, and is repeated unchanged. */
  async retry(): Promise<boolean> {
    const { controller, lastAction } = this;
    const { pendingContinuation, pendingDeletion } = controller;
    if (pendingContinuation) return this.run(pendingContinuation.kind, pendingContinuation.content);
    if (pendingDeletion) return this.deleteFrom(pendingDeletion.messageId);
    if (!lastAction) return this.run("regenerate", "");
    if (lastAction.does === "reply") return this.run(lastAction.kind, lastAction.content);
    if (retryStatus(lastAction, this.#stories.story.turns) !== "open") {
      this.lastAction = null;
      controller.state = { ...controller.state, error: null };
      this.#saveAndDraw();
      return true;
    }
    if (lastAction.does === "delete") return this.deleteFrom(lastAction.messageId);
    if (lastAction.does === "choose") return controller.selectVariant(lastAction.id).then(() => true);
    const isMemberMessage = controller.latest()?.prompt?.id === lastAction.messageId;
    return this.edit(isMemberMessage ? "user" : "ai", lastAction.content);
  }

  async edit(actor: "user" | "ai", content: string): Promise<boolean> {
    const { controller } = this;
    const turn = controller.latest();
    const messageId = actor === "user" ? turn?.prompt?.id : turn?.displayedVariantId;
    const isDone = await (actor === "user" ? controller.editLatestUser(content) : controller.editLatestAi(content));
    const { pendingSend } = this.#stories.data;
    // The story has the new text now, so the old one leaves the composer.
    if (isDone && actor === "user" && pendingSend) this.#clearSentDraft(pendingSend);
    this.lastAction = isDone || !messageId ? null : { does: "edit", messageId, content };
    return isDone;
  }

  /** Cleans up after a deletion. If an unanswered message was deleted, its text stays in the composer, as a draft. */
  #finishDeletion(): void {
    const { data, story } = this.#stories;
    delete data.pendingSend;
    reconcileRows(data, story);
    // The answer to a deletion is the whole story. If it were kept, each typed letter would write it to the device
    // again.
    this.#stories.forgetAnswers();
  }

  async deleteFrom(messageId: string): Promise<boolean> {
    const latestSeen = latestTurnIds(this.#stories.story.turns);
    const isDone = await this.controller.deleteFrom(messageId, { confirmed: true });
    this.lastAction = isDone ? null : { does: "delete", messageId, latestSeen };
    if (isDone) this.#finishDeletion();
    this.#saveAndDraw();
    return isDone;
  }
}
