import type { RpTurn, RpTurnBundle, RpVariant } from "../model/types";

/**
 * A story as it is kept in the browser. Nothing of it is ever changed in place: every step puts new records where the
 * old ones stood, so that whoever holds an answer may keep it.
 */
export interface StoredStory extends RpTurnBundle {
  readonly revision: number;
  readonly derivationStatus: "pending" | "ready";
  readonly turns: readonly StoredTurn[];
  /** What follows from the accepted replies and the member's corrections. */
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

/** What a reply says of the story: `presence:` and somebody's id, or `time:phase`. Only what is certain counts. */
export type VariantEvent = { readonly key: string; readonly value: unknown; readonly evidence: string };

export type ManualFact = { readonly key: string; readonly value: unknown };

export type DerivedFact = {
  readonly key: string;
  readonly value: unknown;
  /** Missing where the member has said it. */
  readonly sourceTurnId?: string;
  readonly sourceVariantId?: string;
  readonly source?: "user";
};

/** A committed reply that is still to be analysed, or was. */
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
