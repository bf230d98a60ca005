import { jsonCopy } from "../../kit/json";
import {
  committedReply,
  type DerivedFact,
  type OutboxJob,
  type StoredReply,
  type StoredStory,
  type StoredTurn,
} from "./stored-story";
import { type PendingContinuation, type PendingDeletion, Refused } from "./transport";

/** The canon of a story: what has been committed to it, and the facts that follow from that. */

/** Works out the story's facts again. The member's corrections override what replies say. */
export function withFacts<Story extends StoredStory>(story: Story): Story {
  const facts = new Map<string, DerivedFact>();
  for (const turn of story.turns) {
    const reply = committedReply(turn);
    for (const { key, value, evidence } of reply?.events ?? []) {
      if (typeof key !== "string" || !isCertain(evidence)) continue;
      facts.set(key, { key, value: jsonCopy(value), sourceTurnId: turn.id, sourceVariantId: reply?.id });
    }
  }
  for (const fact of story.manualFacts) facts.set(fact.key, { ...fact, source: "user" });
  return { ...story, derived: [...facts.values()] };
}

export const isCertain = (evidence: unknown): boolean => evidence === "explicit" || evidence === "supported";

/** What a new turn needs: its id, and that of the member's message. */
export interface NextTurn {
  id: string;
  messageId: string;
}

/** Makes the shown reply part of the story and opens the next turn, in one step. */
export function commitReply(
  story: StoredStory,
  { turnId, variantId, kind, content, operationId }: PendingContinuation,
  next: NextTurn,
): StoredStory {
  const revision = story.revision + 1;
  const turns = story.turns.map((turn) =>
    turn.id === turnId ? { ...turn, committedVariantId: variantId, displayedVariantId: variantId } : turn,
  );
  // If the AI continues by itself, the new turn has no message.
  const prompt = kind === "user" ? { id: next.messageId, content } : null;
  return {
    ...story,
    revision,
    turns: [...turns, emptyTurn(next.id, prompt)],
    outbox: [...story.outbox, { id: `${operationId}:derive`, turnId, variantId, status: "pending", revision }],
    derivationStatus: "pending",
    activity: [...story.activity, { actor: "user", type: "canon-commit", turnId, variantId, revision, operationId }],
  };
}

export const emptyTurn = (id: string, prompt: StoredTurn["prompt"]): StoredTurn => ({
  id,
  promptRevision: 0,
  prompt,
  variants: [],
  displayedVariantId: null,
  committedVariantId: null,
});

/** Adds a reply to its turn and shows it. */
export const withReply = (story: StoredStory, turnId: string, reply: StoredReply): StoredStory => ({
  ...story,
  turns: story.turns.map((turn) =>
    turn.id === turnId ? { ...turn, variants: [...turn.variants, reply], displayedVariantId: reply.id } : turn,
  ),
});

export const statusOf = (outbox: readonly OutboxJob[]): StoredStory["derivationStatus"] =>
  outbox.some(({ status }) => status === "pending") ? "pending" : "ready";

/**
 * Removes a message and everything after it. If the message is a reply, the member's message before it stays, and can
 * get another one.
 */
export function cutFrom(story: StoredStory, { messageId, operationId }: PendingDeletion): StoredStory {
  const at = story.turns.findIndex(
    ({ prompt, variants }) => prompt?.id === messageId || variants.some(({ id }) => id === messageId),
  );
  const anchor = story.turns[at];
  if (!anchor) throw new Refused("Deletion anchor missing");
  const unanswered = { ...anchor, variants: [], displayedVariantId: null, committedVariantId: null };
  const turns = [...story.turns.slice(0, at), ...(anchor.prompt?.id === messageId ? [] : [unanswered])];

  const revision = story.revision + 1;
  const canon = new Set(turns.map(({ committedVariantId }) => committedVariantId));
  const outbox = story.outbox.map(
    (job): OutboxJob => (canon.has(job.variantId) ? job : { ...job, status: "invalidated" }),
  );
  return withFacts({
    ...story,
    revision,
    turns,
    outbox,
    derivationStatus: statusOf(outbox),
    activity: [
      ...story.activity.map((row) =>
        row.variantId && !canon.has(row.variantId) ? { ...row, status: "source-removed" as const } : row,
      ),
      { type: "rollback", actor: "user", messageId, revision, operationId },
    ],
  });
}
