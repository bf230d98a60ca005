import { wasRefused } from "../../account/refused";
import { typedSince } from "../../kit/composer-draft";
import { sameJson } from "../../kit/json";
import { isMessageStored, type ReplyAttempt, StoryContinued } from "./attempts";
import type { Choosing } from "./choosing";
import type { Drafts } from "./drafts";
import { OPERATIONS } from "./health";
import type { RequestTracker } from "./request-tracker";
import { displayedVariant } from "./turns";
import type { RpHealth, RpTurn, TurnKind } from "./types";

export interface ReplyRequesterParts {
  tracker: RequestTracker;
  choosing: Choosing;
  drafts: Drafts;
  health: RpHealth;
  newId: () => string;
}

/**
 * Returns the function that asks for a reply, one at a time. That one returns whether the reply was stored, and never
 * fails.
 */
export function createReplyRequester({ tracker, choosing, drafts, health, newId }: ReplyRequesterParts) {
  const { story, queue, backend } = tracker;

  /** Reads the story and returns the attempt for it. Returns null if the story has the reply already. */
  async function renewAttempt(attempt: ReplyAttempt, kind: TurnKind, content: string): Promise<ReplyAttempt | null> {
    const shown = asShown(story.latest);
    const { unanswered } = tracker;
    const isRepeated = attempt === unanswered || (unanswered?.kind === kind && unanswered.content === content);
    await tracker.refresh();
    if (unanswered && isRepeated && tracker.isConfirmed(unanswered)) return null;
    const renewed = tracker.attemptFor(kind, content, newId);
    // The member has to read newer turns first. Their own message, stored by an earlier try, isn't news to them.
    if (!isMessageStored(renewed) && !sameJson(shown, asShown(story.latest))) throw new StoryContinued();
    return renewed;
  }

  async function reply(kind: TurnKind, content: string): Promise<boolean> {
    if (tracker.active) return false;
    const rpId = story.id;
    let attempt = tracker.attemptFor(kind, content, newId);
    let isAsked = false;
    const isMessage = kind === "user" && !isMessageStored(attempt);
    const commandIds: readonly string[] = story.data.commands.map(({ id }) => id);
    const request = { id: attempt.requestId, message: isMessage ? content : "", commands: commandIds };
    const isCurrent = () => tracker.active === request;
    tracker.active = request;
    tracker.error = null;
    tracker.generationTurnId = kind === "regenerate" ? story.latest?.id : "next-saved-turn";
    story.emit();

    try {
      const refusal = await choosing.refusal();
      if (refusal) {
        tracker.error = refusal;
        return false;
      }
      if (tracker.blockingChange) {
        await tracker.blockingChange;
        if (kind !== "user") throw new StoryContinued();
        attempt = tracker.attemptFor(kind, content, newId);
      }
      // The service writes the reply from the stored story. So everything that is being saved has to arrive first.
      await queue.waitForWrites();
      if (tracker.isStale) {
        const renewed = await renewAttempt(attempt, kind, content);
        if (!renewed) return true;
        attempt = renewed;
      }
      if (!isCurrent()) return false;
      request.id = attempt.requestId;
      isAsked = true;
      const asked = tracker.rememberAttempt(attempt);
      request.commands = asked.commands;
      return await generateReply(asked);
    } catch (failure) {
      if (isAsked && isCurrent()) await tracker.tryRefresh();
      if (tracker.isConfirmed(attempt)) return true;
      if (isCurrent()) {
        tracker.fail(failure, { does: "reply", kind, content });
        // The service may still be writing the reply, and store it later.
        tracker.isStale ||= isAsked && !wasRefused(failure);
        if (isAsked) tracker.reviewFailedAttempt(attempt, failure);
      }
      return false;
    } finally {
      if (isCurrent()) {
        tracker.active = null;
        tracker.generationTurnId = undefined;
      }
      story.emit();
    }

    async function generateReply(asked: ReplyAttempt): Promise<boolean> {
      const sent = story.data.commands.filter(({ id }) => asked.commands.includes(id));
      const writing = backend.generate({
        rp_id: rpId,
        operation: OPERATIONS[asked.kind],
        message: asked.content,
        request_id: asked.requestId,
        anchor_id: displayedVariant(story.latest)?.id,
        directions: sent.map(({ text }) => text).join("\n"),
        generation_settings: story.data.settings,
      });
      const answer = await Promise.race([writing, pollForReply(asked)]);
      if (!answer) return true;
      if (answer.committed !== true) throw new Error("The server did not confirm a saved reply.");
      if (rpId !== story.id) {
        drafts.keep(rpId, typedSince(drafts.read(rpId), content));
        drafts.keepAttempt(rpId, null);
        drafts.keepCommands(
          rpId,
          drafts.readCommands(rpId).filter(({ id }) => !asked.commands.includes(id)),
        );
        return true;
      }
      const rows = [answer.userMessage?.raw, answer.message.raw].filter((row) => row !== undefined);
      // If the answer lacks the member's message, the reply would show up in the turn before it.
      if (asked.kind === "user" && !answer.userMessage && !isMessageStored(asked)) await tracker.tryRefresh();
      tracker.showAnswer(asked, rows);
      // A reply can also change the rest of the story, such as its facts.
      void tracker.tryRefresh();
      return true;
    }

    /** An answer can get lost without the browser noticing. So the story is read again until it has the reply. */
    function pollForReply(asked: ReplyAttempt): Promise<null> {
      return new Promise((found) => {
        const timer = setInterval(() => void tracker.tryRefresh(), RECHECK_INTERVAL);
        const stop = story.on(() => {
          if (isCurrent() && !tracker.isConfirmed(asked)) return;
          clearInterval(timer);
          stop();
          found(null);
        });
      });
    }
  }

  return (kind: TurnKind, content = ""): Promise<boolean> =>
    tracker.active ? Promise.resolve(false) : health.turn(OPERATIONS[kind], () => reply(kind, content));
}

/** In milliseconds. Nearly every reply is faster. */
const RECHECK_INTERVAL = 40_000;

/** What the member sees of the latest turn. */
const asShown = (turn: RpTurn | undefined) => [turn?.id, turn?.prompt, displayedVariant(turn)?.content];
