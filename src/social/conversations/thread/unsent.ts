import { recordOf, recordsOf, textOf } from "../../../kit/read";
import { joinedDrafts } from "../../../kit/unsent-words";
import type { Message } from "../../records";

/** A message that the service hasn't confirmed. */
export interface UnsentMessage {
  /** The service knows it by this, however often it is sent. */
  clientId: string;
  body: string;
  createdAt: string;
  status: "sending" | "failed";
}

/** All that a member has written in a conversation and that hasn't arrived there. */
export interface Unsent {
  /** Half-written. */
  draft: string;
  messages: readonly UnsentMessage[];
}

export const NOTHING: Unsent = { draft: "", messages: [] };

export const isNothing = ({ draft, messages }: Unsent): boolean => draft.trim() === "" && messages.length === 0;

/** As another page has left it. Nothing is sent by itself once the page has been loaded anew. */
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

/** What several pages had of one conversation. Where two know a message, the first counts. */
export function joinedUnsent(left: readonly Unsent[]): Unsent {
  const messages = new Map(
    left.toReversed().flatMap((each) => each.messages.map((message) => [message.clientId, message])),
  );
  return {
    draft: joinedDrafts(left.map(({ draft }) => draft)),
    messages: [...messages.values()].sort((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt)),
  };
}

export const withMessage = (unsent: Unsent, clientId: string, change: Partial<UnsentMessage>): Unsent => ({
  ...unsent,
  messages: unsent.messages.map((each) => (each.clientId === clientId ? { ...each, ...change } : each)),
});

/** What is left of it once these have arrived, or are no longer wanted. */
export const without = (unsent: Unsent, gone: ReadonlySet<Message["clientId"]>): Unsent => ({
  ...unsent,
  messages: unsent.messages.filter(({ clientId }) => !gone.has(clientId)),
});
