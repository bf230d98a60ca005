import { type Fields, isRecord, textOf, textsOf } from "../../kit/read";
import type { RpTurn, TurnKind } from "./types";

/**
 * A request for a reply can fail on its way back, after the service has stored what it wrote. What the story looked
 * like when it was asked for tells later whether it has been.
 */
export interface ReplyAttempt {
  kind: TurnKind;
  content: string;
  /** Sent again with every repeat, so that the service never writes twice. */
  requestId: string;
  /** The queued commands that went with it. */
  commands: readonly string[];
  /** The ids of the turns when it was first asked for. Another tab may have removed some since. */
  turns: readonly string[];
  /** The latest turn then, and as this attempt last left it. */
  before: Seen;
  now: Seen;
}

/** What tells one latest turn from another. */
export interface Seen {
  turn: string | null;
  variants: readonly string[];
}

/** The member would act on a story that they haven't seen whole. */
export class HasGoneOn extends Error {
  override readonly message = "The story has gone on since you last saw it. Read it first, then try again.";
}

export function seenIn(turns: readonly RpTurn[]): Seen {
  const latest = turns.at(-1);
  return { turn: latest?.id ?? null, variants: latest?.variants.map(({ id }) => id) ?? [] };
}

export function newAttempt(kind: TurnKind, content: string, requestId: string, turns: readonly RpTurn[]): ReplyAttempt {
  const now = seenIn(turns);
  return { kind, content, requestId, commands: [], turns: turns.map(({ id }) => id), before: now, now };
}

/**
 * `saved`: the story holds what was asked for. `begun`: it holds the member's message without a reply, or the reply
 * without having chosen it; the same request again completes it. `open`: nothing of it is there.
 */
export function outcomeOf({ kind, content, ...attempt }: ReplyAttempt, turns: readonly RpTurn[]) {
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
  const sent = since.find(({ prompt }) => prompt?.content === content);
  if (!sent) return "open";
  return sent.variants.length === 0 && sent === turns.at(-1) ? "begun" : "saved";
}

/** Whether the story already holds the message, which only waits for its reply. */
export const isToldAlready = ({ kind, before, now }: ReplyAttempt): boolean =>
  kind === "user" && now.turn !== before.turn;

/** Whether what the reply was to answer has been deleted since. A message that was never seen told may still arrive. */
export const isPointless = (attempt: ReplyAttempt, turns: readonly RpTurn[]): boolean =>
  (attempt.kind !== "user" || isToldAlready(attempt)) &&
  attempt.now.turn !== null &&
  turns.every(({ id }) => id !== attempt.now.turn);

/** An attempt that outlasted its page. */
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
    before: readSeen(kept.before),
    now: readSeen(kept.now),
  };
}

const readSeen = ({ turn, variants }: Fields): Seen => ({ turn: textOf(turn) || null, variants: textsOf(variants) });
