import { textOf } from "../../kit/read";
import type { RpTurn, RpVariant } from "../model/types";
import { shownReply } from "./replies";

/**
 * The transcript as a list of items, each drawn as one element. After a change, the old and the new list are compared:
 * all elements before the first difference stay as they are, however long the story is.
 */
export type TranscriptItem =
  /** The id is empty while the message is being sent. */
  | { kind: "message"; id: string; text: string; sentAs?: string }
  | { kind: "time"; id: string; text: string }
  | { kind: "reply"; id: string; text: string; committed: string | null; isLatest: boolean; turn: RpTurn }
  | { kind: "next"; id: ""; text: "" };

export function transcriptItems(turns: readonly RpTurn[]): TranscriptItem[] {
  let lastTime: string | undefined;
  return turns.flatMap((turn, at) => {
    const isLatest = at === turns.length - 1;
    const committed = turn.variants.find(({ id }) => id === turn.committedVariantId);
    const items: TranscriptItem[] = [];
    const { prompt } = turn;
    if (prompt) items.push({ kind: "message", id: prompt.id, text: prompt.content, sentAs: prompt.sentAs });
    const time = timeOf(committed);
    if (time && time !== lastTime) {
      items.push({ kind: "time", id: turn.id, text: time });
      lastTime = time;
    }
    // The latest reply is redrawn with every change, since it has buttons. So its text needn't be compared.
    const text = isLatest ? "" : (shownReply(turn, false)?.content ?? "");
    items.push({ kind: "reply", id: turn.id, text, committed: turn.committedVariantId, isLatest, turn });
    return items;
  });
}

/** The items after the end of the story during a request: the message that is being sent, and the reply to come. */
export function pendingItems(words: string): TranscriptItem[] {
  const next: TranscriptItem = { kind: "next", id: "", text: "" };
  return words ? [{ kind: "message", id: "", text: words }, next] : [next];
}

/** How many items at the beginning are unchanged, and so keep their elements. */
export function countUnchanged(before: readonly TranscriptItem[], now: readonly TranscriptItem[]): number {
  const end = Math.min(before.length, now.length);
  for (let at = 0; at < end; at += 1) {
    const [one, other] = [before[at], now[at]];
    if (one && other && !isSame(one, other)) return at;
  }
  return end;
}

const isSame = (one: TranscriptItem, other: TranscriptItem): boolean =>
  one.kind === other.kind &&
  one.id === other.id &&
  one.text === other.text &&
  (one.kind !== "reply" ||
    other.kind !== "reply" ||
    (one.committed === other.committed && one.isLatest === other.isLatest));

/** The time of day in the story at which a reply plays, unless the reply only guesses it. */
function timeOf(reply: RpVariant | undefined): string {
  const event = reply?.events.find(
    ({ key, evidence }) => key === "time:phase" && (evidence === "explicit" || evidence === "supported"),
  );
  return textOf(event?.value);
}
