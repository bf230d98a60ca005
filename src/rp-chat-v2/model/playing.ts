import { wasRefused } from "../../account/refused";
import { sameJson } from "../../kit/json";
import { typedSince } from "../../kit/unsent-words";
import { HasGoneOn, isToldAlready, type ReplyAttempt } from "./attempts";
import type { Choosing } from "./choosing";
import type { Drafts } from "./drafts";
import { OPERATIONS } from "./health";
import type { TurnDesk } from "./turn-desk";
import { displayedVariant } from "./turns";
import type { RpHealth, RpTurn, TurnKind } from "./types";

export interface PlayingPartners {
  desk: TurnDesk;
  choosing: Choosing;
  drafts: Drafts;
  health: RpHealth;
  newId: () => string;
}

/**
 * Returns the function that asks for a reply, one at a time. That one returns whether the reply was stored, and never
 * fails.
 */
export function playingOver({ desk, choosing, drafts, health, newId }: PlayingPartners) {
  const { story, queue, backend } = desk;

  /** Reads the story and returns the attempt for it. Returns null if the story has the reply already. */
  async function overLatest(attempt: ReplyAttempt, kind: TurnKind, content: string): Promise<ReplyAttempt | null> {
    const shown = asShown(story.latest);
    const { unanswered } = desk;
    const isRepeated = attempt === unanswered || (unanswered?.kind === kind && unanswered.content === content);
    await desk.refresh();
    if (unanswered && isRepeated && desk.isConfirmed(unanswered)) return null;
    const renewed = desk.attempt(kind, content, newId);
    // The member has to read newer turns first. Their own message, stored by an earlier try, isn't news to them.
    if (!isToldAlready(renewed) && !sameJson(shown, asShown(story.latest))) throw new HasGoneOn();
    return renewed;
  }

  async function reply(kind: TurnKind, content: string): Promise<boolean> {
    if (desk.active) return false;
    const rpId = story.id;
    let attempt = desk.attempt(kind, content, newId);
    let isAsked = false;
    const isMessage = kind === "user" && !isToldAlready(attempt);
    const told: readonly string[] = story.data.commands.map(({ id }) => id);
    const request = { id: attempt.requestId, message: isMessage ? content : "", commands: told };
    const isHere = () => desk.active === request;
    desk.active = request;
    desk.error = null;
    desk.generationTurnId = kind === "regenerate" ? story.latest?.id : "next-saved-turn";
    story.emit();

    try {
      const refusal = await choosing.refusal();
      if (refusal) {
        desk.error = refusal;
        return false;
      }
      if (desk.cutting) {
        await desk.cutting;
        if (kind !== "user") throw new HasGoneOn();
        attempt = desk.attempt(kind, content, newId);
      }
      // The service writes the reply from the stored story. So everything that is being saved has to arrive first.
      await queue.written();
      if (desk.behind) {
        const renewed = await overLatest(attempt, kind, content);
        if (!renewed) return true;
        attempt = renewed;
      }
      if (!isHere()) return false;
      request.id = attempt.requestId;
      isAsked = true;
      const asked = desk.ask(attempt);
      request.commands = asked.commands;
      return await generated(asked);
    } catch (failure) {
      if (isAsked && isHere()) await desk.lookAgain();
      if (desk.isConfirmed(attempt)) return true;
      if (isHere()) {
        desk.fail(failure, { does: "reply", kind, content });
        // The service may still be writing the reply, and store it later.
        desk.behind ||= isAsked && !wasRefused(failure);
        if (isAsked) desk.unconfirmed(attempt, failure);
      }
      return false;
    } finally {
      if (isHere()) {
        desk.active = null;
        desk.generationTurnId = undefined;
      }
      story.emit();
    }

    async function generated(asked: ReplyAttempt): Promise<boolean> {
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
      const answer = await Promise.race([writing, foundMeanwhile(asked)]);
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
      if (asked.kind === "user" && !answer.userMessage && !isToldAlready(asked)) await desk.lookAgain();
      desk.answered(asked, rows);
      // A reply can also change the rest of the story, such as its facts.
      void desk.lookAgain();
      return true;
    }

    /** An answer can get lost without the browser noticing. So the story is read again until it has the reply. */
    function foundMeanwhile(asked: ReplyAttempt): Promise<null> {
      return new Promise((found) => {
        const looking = setInterval(() => void desk.lookAgain(), LOOK_AGAIN);
        const stop = story.on(() => {
          if (isHere() && !desk.isConfirmed(asked)) return;
          clearInterval(looking);
          stop();
          found(null);
        });
      });
    }
  }

  return (kind: TurnKind, content = ""): Promise<boolean> =>
    desk.active ? Promise.resolve(false) : health.turn(OPERATIONS[kind], () => reply(kind, content));
}

/** In milliseconds. Nearly every reply is faster. */
const LOOK_AGAIN = 40_000;

/** What the member sees of the latest turn. */
const asShown = (turn: RpTurn | undefined) => [turn?.id, turn?.prompt, displayedVariant(turn)?.content];
