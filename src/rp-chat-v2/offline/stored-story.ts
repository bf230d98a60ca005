import type { RpTurn, RpTurnBundle, RpVariant } from "../model/types";

/**
 * A story as it is kept in the browser. Its records are never changed in place: each step replaces them with new ones,
 * so that an answer stays as it was when it was returned.
 */
export interface StoredStory extends RpTurnBundle {
  readonly revision: number;
  readonly derivationStatus: "pending" | "ready";
  readonly turns: readonly StoredTurn[];
  /** The facts that follow from the committed replies and the member's corrections. */
  readonly derived: readonly DerivedFact[];
  readonly manualFacts: readonly ManualFact[];
  readonly outbox: readonly OutboxJob[];
  readonly activity: readonly TurnActivity[];
}

export interface StoredTurn extends RpTurn {
  readonly variants: readonly StoredReply[];
}

export interface StoredReply extends RpVariant {
  readonly events: readonly VariantEvent[];
  readonly requestId?: string;
  readonly editedBy?: string;
}

/**
 * A fact that a reply tells: whether a person is present (`presence:` and their id), or the time of day (`time:phase`).
 * Only facts with certain evidence count.
 */
export type VariantEvent = { readonly key: string; readonly value: unknown; readonly evidence: string };

export type ManualFact = { readonly key: string; readonly value: unknown };

export type DerivedFact = {
  readonly key: string;
  readonly value: unknown;
  /** Missing if the fact is the member's own correction. */
  readonly sourceTurnId?: string;
  readonly sourceVariantId?: string;
  readonly source?: "user";
};

/** The job of working out the facts of a committed reply. It stays in the list once it is done. */
export type OutboxJob = {
  readonly id: string;
  readonly turnId: string;
  readonly variantId: string;
  readonly status: "pending" | "completed" | "invalidated";
  readonly revision: number;
  readonly error?: string;
};

export type TurnActivity = {
  readonly type: "canon-commit" | "derive" | "rollback";
  readonly actor: "user" | "AI";
  readonly revision: number;
  readonly turnId?: string;
  readonly variantId?: string;
  readonly messageId?: string;
  readonly operationId?: string;
  readonly jobId?: string;
  readonly status?: "source-removed";
};

export const currentReply = ({ variants, promptRevision }: StoredTurn, id: string | null): StoredReply | undefined =>
  variants.find((reply) => reply.id === id && reply.promptRevision === promptRevision);

export const committedReply = ({ variants, committedVariantId }: StoredTurn): StoredReply | undefined =>
  variants.find(({ id }) => id === committedVariantId);
