import type { StoredReply, StoredStory } from "./stored-story";

/** The calls that read and change a story where it is kept. */
export interface RpTransport {
  readonly mode: typeof OFFLINE;
  /** Part of every id that this client makes. */
  readonly clientId: string;
  read(rpId: string): Promise<StoredStory>;
  /** Writes a reply and saves it to its turn. A repeated request returns the same reply. */
  generate(request: GenerateRequest): Promise<StoredReply>;
  /** Applied once, however often it is sent. */
  continueStory(intent: PendingContinuation): Promise<ContinuationAck>;
  editLatestUser(edit: EditRequest): Promise<StoredStory>;
  editLatestAi(edit: EditRequest): Promise<StoredStory>;
  /** Applied once, however often it is sent. */
  deleteFrom(intent: PendingDeletion): Promise<StoredStory>;
}

export const OFFLINE = "offline-mock-v1";

/** The step was refused, so nothing of it was done. After any other error, it may have been done. */
export class Refused extends Error {}

/**
 * A step that continues the story. It is written to the journal before it is sent, and repeated unchanged if no answer
 * comes. The server compares it as text, so its fields have to stay in the same order.
 */
export interface PendingContinuation {
  readonly operationId: string;
  readonly rpId: string;
  readonly expectedRevision: number;
  readonly turnId: string;
  /** The reply that becomes part of the story. */
  readonly variantId: string;
  readonly promptRevision: number;
  readonly kind: "ai" | "user";
  readonly content: string;
}

export interface PendingDeletion {
  readonly rpId: string;
  readonly messageId: string;
  readonly expectedRevision: number;
  readonly operationId: string;
}

export interface ContinuationAck {
  readonly nextTurnId: string;
  readonly revision: number;
  readonly derivationStatus: "pending";
}

export interface GenerateRequest {
  readonly rpId: string;
  readonly turnId: string;
  readonly promptRevision: number;
  readonly requestId: string;
  readonly signal: AbortSignal;
}

export interface EditRequest {
  readonly rpId: string;
  readonly turnId: string;
  readonly content: string;
  readonly expectedRevision: number;
}
