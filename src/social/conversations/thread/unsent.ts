import { joinDrafts } from "../../../kit/composer-draft";
import { recordOf, recordsOf, textOf } from "../../../kit/read";
import type { Message } from "../../records";

/** A message that the service hasn't confirmed. */
export interface UnsentMessage {
  /** Stays the same when the message is sent again, so that the service recognises it. */
  clientId: string;
  body: string;
  createdAt: string;
  status: "sending" | "failed";
}

/** What a member has written in a conversation and the service hasn't confirmed. */
export interface Unsent {
  /** The text in the composer. */
  draft: string;
  messages: readonly UnsentMessage[];
}

export const NOTHING: Unsent = { draft: "", messages: [] };

export const isNothing = ({ draft, messages }: Unsent): boolean => draft.trim() === "" && messages.length === 0;

/**
 * Reads what a closed tab has stored. Its messages count as failed, because nothing is sent again automatically after a
 * reload.
 */
export function readUnsent(kept: unknown): Unsent {
  const { draft, messages } = recordOf(kept);
  return {
    draft: textOf(draft),
    messages: recordsOf(messages).map(({ clientId, body, createdAt }) => ({
      clientId: textOf(clientId),
      body: textOf(body),
      createdAt: textOf(createdAt),
      status: "failed",
    })),
  };
}

/**
 * Joins what several tabs left in one conversation. If two of them have the same message, the first one's version
 * counts.
 */
export function joinUnsent(left: readonly Unsent[]): Unsent {
  const messages = new Map(
    left.toReversed().flatMap((each) => each.messages.map((message) => [message.clientId, message])),
  );
  return {
    draft: joinDrafts(left.map(({ draft }) => draft)),
    messages: [...messages.values()].sort((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt)),
  };
}

export const withMessage = (unsent: Unsent, clientId: string, change: Partial<UnsentMessage>): Unsent => ({
  ...unsent,
  messages: unsent.messages.map((each) => (each.clientId === clientId ? { ...each, ...change } : each)),
});

/** Removes messages that have arrived or were discarded. */
export const without = (unsent: Unsent, gone: ReadonlySet<Message["clientId"]>): Unsent => ({
  ...unsent,
  messages: unsent.messages.filter(({ clientId }) => !gone.has(clientId)),
});
