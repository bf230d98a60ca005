import type { RpTurn } from "../model/types";
import { candidatesOf } from "../transcript/candidates";

export interface Suffix {
  /** How many visible messages are deleted. */
  visible: number;
  /** How many saved replies are deleted, including those that aren't shown. */
  candidates: number;
}

/** Counts what is deleted from this message on. Null if the story doesn't have it. */
export function suffixFrom(turns: readonly RpTurn[], messageId: string): Suffix | null {
  const at = turns.findIndex(
    (turn) => turn.prompt?.id === messageId || candidatesOf(turn).some(({ id }) => id === messageId),
  );
  const gone = turns.slice(at);
  const [anchor] = gone;
  if (at < 0 || !anchor) return null;
  const prompts = gone.filter(({ prompt }) => prompt !== null).length;
  const staysInAnchor = anchor.prompt && anchor.prompt.id !== messageId ? 1 : 0;
  const replies = gone.map((turn) => candidatesOf(turn).length);
  return {
    visible: prompts - staysInAnchor + replies.filter((count) => count > 0).length,
    candidates: replies.reduce((total, count) => total + count, 0),
  };
}
