import { jsonCopy } from "../../kit/json";
import { recordOf, textOf } from "../../kit/read";
import type { StoredReply, StoredStory, StoredTurn, VariantEvent } from "./stored-story";
import { Refused } from "./transport";

/** Writes the next reply. It should stop when the signal is aborted. An answer after that is refused. */
export type CandidateProvider = (asked: {
  rpId: string;
  turnId: string;
  prompt: StoredTurn["prompt"];
  signal: AbortSignal;
}) => Promise<{ content: string; events: readonly VariantEvent[] }>;

export const writeSyntheticReply: CandidateProvider = async () => ({ content: "Synthetic candidate", events: [] });

/** A request for a reply, running or answered. */
export interface GenerationEntry {
  readonly rpId: string;
  readonly turnId: string;
  /** What was asked for, as text. A repeated request has to ask for the same. */
  readonly binding: string;
  readonly pending: boolean;
  readonly revision: number;
  readonly result?: StoredReply;
}

/** Returns the same reply to a repeated request. Fails if the reply has been removed since. */
export function resultOf(
  { binding, result, revision }: GenerationEntry,
  asked: string,
  story: StoredStory,
  turn: StoredTurn,
): StoredReply {
  if (binding !== asked) throw new Refused("Generation request ID reused");
  if (!result) throw new Refused("Generation already active");
  const isStored = revision === story.revision && turn.variants.some(({ id }) => id === result.id);
  if (!isStored) throw new Refused("Generation receipt invalidated");
  return result;
}

/** Checks that what was written is a reply. */
export function candidateIn(written: unknown): { content: string; events: readonly VariantEvent[] } {
  const { content, events } = recordOf(written);
  if (!textOf(content).trim() || !Array.isArray(events)) throw new Refused("Malformed candidate");
  return { content: textOf(content), events: jsonCopy(events) as VariantEvent[] };
}
