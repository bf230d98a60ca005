import { newId } from "../../kit/ids";
import { sameJson } from "../../kit/json";
import { typedSince } from "../../kit/unsent-words";
import { seenIn } from "../model/attempts";
import { type LastAction, standingOf } from "../model/last-action";
import type { TurnKind } from "../model/types";
import { noteActivity } from "./activity-log";
import { reconcileRows, toldFacts } from "./automatic-rows";
import { emptyTurn } from "./canon";
import { RpController } from "./rp-controller";
import { OWNER } from "./sample-story";
import type { StoredStory } from "./stored-story";
import type { StoryShelf } from "./story-shelf";

/** For one reply, whatever has to be done for it. */
const PATIENCE = 4000;

/** Plays the open story: asks for replies, repeats what failed, and learns from what has become part of the story. */
export class OfflinePlay {
  readonly controller: RpController;
  /** What failed last. */
  lastAction: LastAction | null = null;
  readonly #shelf: StoryShelf;
  readonly #tell: () => void;

  /** `tell` keeps the story as it is by now, and then shows it. */
  constructor(shelf: StoryShelf, tell: () => void) {
    this.#shelf = shelf;
    this.#tell = tell;
    const { journal } = shelf;
    this.controller = new RpController(shelf.transport(), { timeoutMs: PATIENCE, journal, onChange: tell });
  }

  /** False when another story was opened meanwhile. */
  async open(rpId: string): Promise<boolean> {
    this.lastAction = null;
    if (!(await this.controller.open(rpId))) return false;
    const { pendingSend } = this.#shelf.data;
    const latest = this.controller.latest();
    // The last page ended between the reply and the composer.
    const isTold = pendingSend !== undefined && latest?.prompt?.content === pendingSend && latest.variants.length > 0;
    if (isTold) this.#told(pendingSend);
    reconcileRows(this.#shelf.data, this.#shelf.story);
    return true;
  }

  get unanswered(): string | undefined {
    const { pendingContinuation: asked } = this.controller;
    const words = asked?.kind === "user" ? asked.content : this.#shelf.data.pendingSend;
    const latest = this.controller.latest();
    return latest?.prompt?.content === words && latest?.variants.length === 0 ? words : undefined;
  }

  /** Fails, and changes nothing, when this isn't possible now. */
  async run(kind: TurnKind, content: string): Promise<boolean> {
    const { pendingContinuation, state } = this.controller;
    // The reply that is still to come is the one that was asked for.
    const isMissing = pendingContinuation && state.bundle?.turns.at(-1)?.variants.length === 0;
    if (kind === "regenerate" && isMissing) return this.run(pendingContinuation.kind, pendingContinuation.content);
    const before = this.lastAction;
    const known = new Map(this.#shelf.story.derived.map(({ key, value }) => [key, value]));
    let isDone: boolean;
    try {
      isDone = await this.#reply(kind, content);
    } catch (refusal) {
      this.lastAction = before;
      throw refusal;
    }
    if (isDone) await this.#replied(known);
    this.#tell();
    return isDone;
  }

  #reply(kind: TurnKind, content: string): Promise<boolean> {
    const { controller } = this;
    controller.requireIdle();
    const isNew = controller.pendingContinuation === null;
    this.lastAction = { does: "reply", kind, content };
    // A message that has opened its turn already is only waiting for its first reply.
    const isWaiting = isNew && kind === "user" && this.unanswered === content;
    if (kind === "regenerate" || isWaiting) return this.#regenerate();
    if (isNew && controller.latest()?.committedVariantId !== null) return this.#openTurn(kind, content);
    return controller.continueStory({ kind, content }, () => this.#told(content));
  }

  #regenerate(): Promise<boolean> {
    const { pendingSend = "" } = this.#shelf.data;
    return this.controller.regenerate(pendingSend, () => this.#told(pendingSend));
  }

  /** Where the story ends with a committed reply, there is nothing to commit before it goes on. */
  async #openTurn(kind: "user" | "ai", content: string): Promise<boolean> {
    if (kind === "user" && !content.trim()) throw new Error("Invalid continuation");
    const { story, data, server } = this.#shelf;
    const prompt = kind === "user" ? { id: `preview-user:${newId()}`, content } : null;
    const turns = [...story.turns, emptyTurn(`preview-turn:${newId()}`, prompt)];
    server.rps.set(story.id, { ...story, turns, revision: story.revision + 1 });
    if (kind === "user") data.pendingSend = content;
    this.#shelf.persist();
    this.lastAction = { does: "reply", kind: "regenerate", content: "" };
    return (await this.controller.open(story.id)) && this.#regenerate();
  }

  /** The story holds the member's words by now: the composer lets go of them in the same step. */
  #told(words: string): void {
    const { data } = this.#shelf;
    this.lastAction = null;
    if (words) data.draft = typedSince(data.draft, words);
    delete data.pendingSend;
    this.#shelf.persist();
  }

  /** Has the story draw its conclusions from what is part of it now. */
  async learn(): Promise<StoredStory> {
    const { server, activeId, data } = this.#shelf;
    const story = await server.drainOutbox(OWNER, activeId);
    const { derivationStatus } = story;
    reconcileRows(data, story);
    this.controller.state = { ...this.controller.state, derivationStatus };
    return story;
  }

  async #replied(known: ReadonlyMap<string, unknown>): Promise<void> {
    const story = await this.learn();
    const { data } = this.#shelf;
    // The directions were for this reply alone.
    const used = new Set(data.lastRequest?.directions.map(({ id }) => id));
    data.commands = data.commands.filter(({ id }) => !used.has(id));
    for (const { key, value, sourceTurnId: turnId, sourceVariantId } of toldFacts(story)) {
      const isNoted = data.activity.some((row) => row.key === key && row.sourceVariantId === sourceVariantId);
      if (isNoted || (known.has(key) && sameJson(known.get(key), value))) continue;
      const type = key.startsWith("presence:") ? "On Scene updated" : "Story time advanced";
      const source = { actor: "AI", key, variantId: sourceVariantId, sourceVariantId, turnId };
      noteActivity(data, type, known.get(key) ?? "Unspecified", value, source);
    }
  }

  /** What was sent without an answer comes first, and goes unchanged. */
  async retry(): Promise<boolean> {
    const { controller, lastAction } = this;
    const { pendingContinuation, pendingDeletion } = controller;
    if (pendingContinuation) return this.run(pendingContinuation.kind, pendingContinuation.content);
    if (pendingDeletion) return this.deleteFrom(pendingDeletion.messageId);
    if (!lastAction) return this.run("regenerate", "");
    if (lastAction.does === "reply") return this.run(lastAction.kind, lastAction.content);
    if (standingOf(lastAction, this.#shelf.story.turns) !== "open") {
      this.lastAction = null;
      controller.state = { ...controller.state, error: null };
      this.#tell();
      return true;
    }
    if (lastAction.does === "delete") return this.deleteFrom(lastAction.messageId);
    if (lastAction.does === "choose") return controller.selectVariant(lastAction.id).then(() => true);
    const isMembers = controller.latest()?.prompt?.id === lastAction.messageId;
    return this.edit(isMembers ? "user" : "ai", lastAction.content);
  }

  async edit(actor: "user" | "ai", content: string): Promise<boolean> {
    const { controller } = this;
    const turn = controller.latest();
    const messageId = actor === "user" ? turn?.prompt?.id : turn?.displayedVariantId;
    const isDone = await (actor === "user" ? controller.editLatestUser(content) : controller.editLatestAi(content));
    const { pendingSend } = this.#shelf.data;
    // The story holds other words now, and the composer lets go of the old ones.
    if (isDone && actor === "user" && pendingSend) this.#told(pendingSend);
    this.lastAction = isDone || !messageId ? null : { does: "edit", messageId, content };
    return isDone;
  }

  /** An unanswered message is gone with its turn; its words stay in the composer, and are no part of any reply. */
  #deleted(): void {
    const { data, story } = this.#shelf;
    delete data.pendingSend;
    reconcileRows(data, story);
    // The answer to a deletion is the whole story, which would be written at every letter from here on.
    this.#shelf.forgetAnswers();
  }

  async deleteFrom(messageId: string): Promise<boolean> {
    const counted = seenIn(this.#shelf.story.turns);
    const isDone = await this.controller.deleteFrom(messageId, { confirmed: true });
    this.lastAction = isDone ? null : { does: "delete", messageId, counted };
    if (isDone) this.#deleted();
    this.#tell();
    return isDone;
  }
}
