/*
 * Defines what an action receives, and the lookups and refusals that actions share. The lookups
 * return the store's own objects, so a change to a result changes the store, and they throw
 * instead of returning nothing.
 */
import type { Fields } from "../../kit/read";
import {
  type TextingParticipant,
  TextingRefusal,
  type TextingScenario,
  type TextingSession,
  type TextingSources,
  type TextingThread,
} from "./records";
import type { TextingStore } from "./store";

/** The caller, and everything an action needs besides the store. */
export interface TextingCall {
  store: TextingStore;
  sources: TextingSources;
  /**
   * One moment for the whole call, so everything it stores carries the same time.
   */
  now: Date;
  newId(): string;
  role: string;
  random?: () => number;
  /** For trying out the pages: background turns come without pauses. */
  ignoresGap?: boolean;
}

export type Action = (call: TextingCall, input: Fields) => unknown;

export const invalid = (message: string) => new TextingRefusal("VALIDATION", message);
export const missing = (message: string) => new TextingRefusal("NOT_FOUND", message);

export function scenarioOf({ store }: TextingCall, id: unknown): TextingScenario {
  const found = store.scenarios.find((scenario) => scenario.id === id);
  if (!found) throw missing("Scenario not found.");
  return found;
}

export function threadOf({ store }: TextingCall, id: unknown): TextingThread {
  const found = store.threads.find((thread) => thread.id === id);
  if (!found) throw missing("Conversation not found.");
  return found;
}

/**
 * A session that expires exactly now is over. An unreadable expiry date also counts as over,
 * because a comparison with NaN is false.
 */
export const isLive = ({ revoked_at, expires_at }: TextingSession, now: Date): boolean =>
  !revoked_at && Date.parse(expires_at) > now.getTime();

/**
 * The result follows the order of the store's participants, not the order in which they were added
 * to the conversation.
 */
export const castOf = ({ store }: TextingCall, threadId: string): TextingParticipant[] => {
  const ids = store.members
    .filter(({ thread_id }) => thread_id === threadId)
    .map(({ participant_id }) => participant_id);
  return store.participants.filter(({ id }) => ids.includes(id));
};

/**
 * Compares times as text, which works for ISO times of the same form. At equal times, seq decides.
 */
export const inOrder = (
  one: { created_at: string; seq: number },
  other: { created_at: string; seq: number },
): number => (one.created_at < other.created_at ? -1 : one.created_at > other.created_at ? 1 : one.seq - other.seq);
