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
  /** The turns when it was first asked for. Another tab may have removed some since. */
  before: readonly RpTurn[];
  /** The latest turn as this attempt last left it. */
  now: Seen;
}

/** What tells one latest turn from another. */
export interface Seen {
  turn: string | null;
  variants: readonly string[];
}

export function seenIn(turns: readonly RpTurn[]): Seen {
  const latest = turns.at(-1);
  return { turn: latest?.id ?? null, variants: latest?.variants.map(({ id }) => id) ?? [] };
}

/**
 * `saved`: the story holds what was asked for. `begun`: it holds the member's message without a reply, or the reply
 * without having chosen it; the same request again completes it. `open`: nothing of it is there.
 */
export function outcomeOf({ kind, content, before }: ReplyAttempt, turns: readonly RpTurn[]) {
  const known = new Set(before.map(({ id }) => id));
  const since = turns.filter(({ id }) => !known.has(id));
  const { turn, variants } = seenIn(before);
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
