import type { RpTurn } from "../model/types";
import { repliesOf } from "../transcript/replies";

export interface DeletedCount {
  /** How many visible messages are deleted. */
  visible: number;
  /** How many saved replies are deleted, including those that aren't shown. */
  replies: number;
}

/** Counts what is deleted from this message on. Null if the story doesn't have it. */
export function countDeletedFrom(turns: readonly RpTurn[], messageId: string): DeletedCount | null {
  const at = turns.findIndex(
    (turn) => turn.prompt?.id === messageId || repliesOf(turn).some(({ id }) => id === messageId),
  );
  const deleted = turns.slice(at);
  const [first] = deleted;
  if (at < 0 || !first) return null;
  const prompts = deleted.filter(({ prompt }) => prompt !== null).length;
  // A reply is deleted without the message that it answers.
  const keptPrompts = first.prompt && first.prompt.id !== messageId ? 1 : 0;
  const replyCounts = deleted.map((turn) => repliesOf(turn).length);
  return {
    visible: prompts - keptPrompts + replyCounts.filter((count) => count > 0).length,
    replies: replyCounts.reduce((total, count) => total + count, 0),
  };
}
