import type { StoredReply, StoredStory } from "./stored-story";

/** The road on which every lasting step of a story travels to where it is kept. */
export interface RpTransport {
  readonly mode: typeof OFFLINE;
  /** Names this client in every id that it makes. */
  readonly clientId: string;
  read(rpId: string): Promise<StoredStory>;
  /** Saves the reply to its turn and shows it there. The same request again answers the same reply. */
  generate(request: GenerateRequest): Promise<StoredReply>;
  /** Applied once, however often it is sent. */
  continueStory(intent: PendingContinuation): Promise<ContinuationAck>;
  editLatestUser(edit: EditRequest): Promise<StoredStory>;
  editLatestAi(edit: EditRequest): Promise<StoredStory>;
  /** Applied once, however often it is sent. */
  deleteFrom(intent: PendingDeletion): Promise<StoredStory>;
}

export const OFFLINE = "offline-mock-v1";

/** The step was turned down, so nothing of it was done. After any other failure nobody knows. */
export class Refused extends Error {}

/**
 * What the member wants, written down before it is sent, and repeated exactly so when no answer comes. Its text is
 * compared as a whole: the order of the members counts.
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
