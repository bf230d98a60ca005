import { type Fields, isRecord, textOf, textsOf } from "../../kit/read";
import type { RpTurn, TurnKind } from "./types";

/**
 * Finds out what has become of a request for a reply that seemed to fail.
 *
 * The connection can break after the service has stored the member's message and the reply, but before its answer has
 * arrived. Another request could then put both into the story a second time. So the page remembers each request as an
 * attempt, together with the turns that the story had at that moment. When it has read the story again, it compares
 * (`outcomeOf`): a new turn or a new reply shows that the request was carried out after all.
 */

export interface ReplyAttempt {
  kind: TurnKind;
  /** The member's message, for the kind "user". */
  content: string;
  /** Stays the same when the request is repeated, so that the service doesn't carry it out twice. */
  requestId: string;
  /** The ids of the hidden commands that were sent with it. */
  commands: readonly string[];
  /** The ids of the turns when it was first sent. Another tab may have removed some since. */
  turns: readonly string[];
  /** The latest turn at that moment. */
  before: LatestTurnIds;
  /** The latest turn as the attempt has left it: once the message is stored, that is the message's own turn. */
  now: LatestTurnIds;
}

/** The latest turn and its replies, by their ids. If they are still the same, the story hasn't gone on. */
export interface LatestTurnIds {
  turn: string | null;
  variants: readonly string[];
}

/** Thrown instead of an action that would apply to turns which the member hasn't seen yet. */
export class StoryContinued extends Error {
  override readonly message = "The story has continued since you last saw it. Read what’s new, then try again.";
}

export function latestTurnIds(turns: readonly RpTurn[]): LatestTurnIds {
  const latest = turns.at(-1);
  return { turn: latest?.id ?? null, variants: latest?.variants.map(({ id }) => id) ?? [] };
}

export function newAttempt(kind: TurnKind, content: string, requestId: string, turns: readonly RpTurn[]): ReplyAttempt {
  const now = latestTurnIds(turns);
  return { kind, content, requestId, commands: [], turns: turns.map(({ id }) => id), before: now, now };
}

/**
 * Compares an attempt with the turns that the story has now.
 *
 * - `saved`: the story has what was asked for.
 * - `begun`: it has the member's message but no reply, or a further reply that isn't the selected one yet. The same
 *   request, sent again, completes this.
 * - `open`: it has nothing of it.
 */
export function outcomeOf({ kind, content, requestId, ...attempt }: ReplyAttempt, turns: readonly RpTurn[]) {
  const known = new Set(attempt.turns);
  const since = turns.filter(({ id }) => !known.has(id));
  const { turn, variants } = attempt.before;
  const asked = turns.find(({ id }) => id === turn);
  const appeared = asked?.variants.filter(({ id }) => !variants.includes(id)) ?? [];

  if (kind === "regenerate") {
    if (appeared.some(({ id }) => id === asked?.displayedVariantId)) return "saved";
    return appeared.length > 0 && since.length === 0 ? "begun" : "open";
  }
  if (kind === "ai") {
    const answered = variants.length === 0 && appeared.length > 0;
    return answered || since.some(({ prompt }) => prompt === null) ? "saved" : "open";
  }
  // Another device may have edited the message since.
  const sent = since.find(({ prompt }) => prompt?.requestId === requestId || prompt?.content === content);
  if (!sent) return "open";
  return sent.variants.length === 0 && sent === turns.at(-1) ? "begun" : "saved";
}

/** Whether the member's message is in the story already, and only its reply is missing. */
export const isMessageStored = ({ kind, before, now }: ReplyAttempt): boolean =>
  kind === "user" && now.turn !== before.turn;

/**
 * Whether the turn that the reply was meant for has been deleted since. False for a message that isn't in the story
 * yet, since it may still arrive.
 */
export const isForDeletedTurn = (attempt: ReplyAttempt, turns: readonly RpTurn[]): boolean =>
  (attempt.kind !== "user" || isMessageStored(attempt)) &&
  attempt.now.turn !== null &&
  turns.every(({ id }) => id !== attempt.now.turn);

/** Reads an attempt that an earlier page has kept. */
export function readAttempt(kept: unknown): ReplyAttempt | null {
  if (!isRecord(kept) || !isRecord(kept.before) || !isRecord(kept.now)) return null;
  const kind = (["user", "regenerate", "ai"] as const).find((each) => each === kept.kind);
  const requestId = textOf(kept.requestId);
  if (!kind || !requestId) return null;
  return {
    kind,
    content: textOf(kept.content),
    requestId,
    commands: textsOf(kept.commands),
    turns: textsOf(kept.turns),
    before: readLatestTurnIds(kept.before),
    now: readLatestTurnIds(kept.now),
  };
}

const readLatestTurnIds = ({ turn, variants }: Fields): LatestTurnIds => ({
  turn: textOf(turn) || null,
  variants: textsOf(variants),
});
