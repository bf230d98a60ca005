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

/** Asks for replies, one at a time. Returns true once the reply is stored, and never fails. */
export function playingOver({ desk, choosing, drafts, health, newId }: PlayingPartners) {
  const { story, queue, backend } = desk;

  /** The request over the story as it is by now; null when its reply is there already. */
  async function overLatest(attempt: ReplyAttempt, kind: TurnKind, content: string): Promise<ReplyAttempt | null> {
    const shown = asShown(story.latest);
    const { unanswered } = desk;
    const isRepeated = attempt === unanswered || (unanswered?.kind === kind && unanswered.content === content);
    await desk.refresh();
    if (unanswered && isRepeated && desk.isConfirmed(unanswered)) return null;
    const renewed = desk.attempt(kind, content, newId);
    // A turn that holds the member's own message is no news to them.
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
      // The reply is to know of everything that the member has just saved.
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
        // It may still be stored by and by.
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
      // Without the message that it answers, the reply would join the turn before.
      if (asked.kind === "user" && !answer.userMessage && !isToldAlready(asked)) await desk.lookAgain();
      desk.answered(asked, rows);
      // What else the reply has changed in the story is read afterwards.
      void desk.lookAgain();
      return true;
    }

    /** The answer can be lost without the browser noticing. The story tells whether the reply is there. */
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

/** Longer than nearly every reply takes. */
const LOOK_AGAIN = 40_000;

/** What the member sees of the latest turn. */
const asShown = (turn: RpTurn | undefined) => [turn?.id, turn?.prompt, displayedVariant(turn)?.content];
