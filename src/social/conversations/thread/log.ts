import type { Message, Page } from "../../records";

/** What the member sees of a conversation that the service has confirmed. */
export interface Log {
  /** Oldest first. */
  messages: readonly Message[];
  /** Leads to the page before these; null when this is where the conversation begins. */
  cursor: string | null;
  /** Which of the pages that were asked for is shown. */
  page: number;
  /** Whether older pages stand before it. They last until the next one that is newest. */
  hasOlder: boolean;
  /** Sent from here, with the latest page that had been asked for by then: none up to that one has to know of them. */
  sent: readonly { message: Message; page: number }[];
}

export const EMPTY: Log = { messages: [], cursor: null, page: 0, hasOlder: false, sent: [] };

/** All that is confirmed, in order. */
export const messagesIn = ({ messages, sent }: Log): Message[] => {
  const known = new Set(messages.map(({ id }) => id));
  return [...messages, ...sent.map(({ message }) => message).filter(({ id }) => !known.has(id))];
};

/** The newest page takes the place of what was there, unless one that was asked for later is there already. */
export const withNewest = (log: Log, page: number, { items, nextCursor }: Page<Message>): Log =>
  page < log.page
    ? log
    : {
        messages: items,
        cursor: nextCursor,
        page,
        hasOlder: false,
        sent: log.sent.filter((each) => each.page >= page),
      };

/** Whether the lines at the top would be gone with this newest page: so much has been said since. */
export const wouldTake = ({ messages: [first] }: Log, { items }: Page<Message>): boolean =>
  first !== undefined && !items.some(({ id }) => id === first.id);

/**
 * An older page belongs before the list it was asked for, and nowhere else. A newest one that was asked for earlier
 * than `page` comes too late to take it away.
 */
export const withOlder = (log: Log, cursor: string, page: number, { items, nextCursor }: Page<Message>): Log =>
  log.cursor === cursor
    ? { ...log, messages: [...items, ...log.messages], cursor: nextCursor, page, hasOlder: true }
    : log;

/** A message that was edited or deleted from here, on whichever page it stands. */
export const withChanged = (log: Log, now: Message): Log => {
  const latest = (message: Message) => (message.id === now.id ? now : message);
  return {
    ...log,
    messages: log.messages.map(latest),
    sent: log.sent.map((each) => ({ ...each, message: latest(each.message) })),
  };
};

export const withSent = (log: Log, message: Message, page: number): Log => ({
  ...log,
  sent: [...log.sent, { message, page }],
});
