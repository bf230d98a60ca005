import type { Message, Page } from "../../records";

/** The confirmed messages of a conversation, as far as they have been loaded. */
export interface MessageLog {
  /** Oldest first. */
  messages: readonly Message[];
  /** Requests the page before these messages; null at the beginning of the conversation. */
  cursor: string | null;
  /** The number of the latest request whose page is shown. Requests are numbered in order. */
  request: number;
  /** Whether older pages have been added. They are removed when the newest page is loaded again. */
  hasOlder: boolean;
  /**
   * Messages sent from here. `request` is the latest one at the time of their confirmation: pages up to that request
   * may lack them.
   */
  sent: readonly { message: Message; request: number }[];
}

export const EMPTY: MessageLog = { messages: [], cursor: null, request: 0, hasOlder: false, sent: [] };

/** All confirmed messages, oldest first. */
export const messagesIn = ({ messages, sent }: MessageLog): Message[] => {
  const known = new Set(messages.map(({ id }) => id));
  return [...messages, ...sent.map(({ message }) => message).filter(({ id }) => !known.has(id))];
};

/** Replaces the messages with the newest page, unless a page that was requested later is already shown. */
export const withNewest = (log: MessageLog, request: number, { items, nextCursor }: Page<Message>): MessageLog =>
  request < log.request
    ? log
    : {
        messages: items,
        cursor: nextCursor,
        request,
        hasOlder: false,
        sent: log.sent.filter((each) => each.request >= request),
      };

/** Whether so much was written since that this newest page no longer includes the first message shown. */
export const leavesGap = ({ messages: [first] }: MessageLog, { items }: Page<Message>): boolean =>
  first !== undefined && !items.some(({ id }) => id === first.id);

/**
 * Adds an older page, but only to the list that it was requested for. A newest page that was requested
 * before `request` can no longer replace it.
 */
export const withOlder = (
  log: MessageLog,
  cursor: string,
  request: number,
  { items, nextCursor }: Page<Message>,
): MessageLog =>
  log.cursor === cursor
    ? { ...log, messages: [...items, ...log.messages], cursor: nextCursor, request, hasOlder: true }
    : log;

/** After a message was edited or deleted here. */
export const withChanged = (log: MessageLog, now: Message): MessageLog => {
  const latest = (message: Message) => (message.id === now.id ? now : message);
  return {
    ...log,
    messages: log.messages.map(latest),
    sent: log.sent.map((each) => ({ ...each, message: latest(each.message) })),
  };
};

export const withSent = (log: MessageLog, message: Message, request: number): MessageLog => ({
  ...log,
  sent: [...log.sent, { message, request }],
});
