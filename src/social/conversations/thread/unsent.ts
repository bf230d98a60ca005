import { recordOf, recordsOf, textOf, textsOf } from "../../../kit/read";
import { joinedDrafts } from "../../../kit/unsent-words";
import type { Message } from "../../records";

/** A message that the service hasn't confirmed. */
export interface UnsentMessage {
  clientId: string;
  body: string;
  createdAt: string;
  status: "sending" | "failed";
  /** The last message that was known when this one was sent first: null for none, absent while it never was. */
  after?: string | null;
  /** When it last went out: absent while it never did. */
  sentAt?: string;
}

/** All that a member has written in a conversation and that hasn't arrived there. */
export interface Unsent {
  /** Half-written. */
  draft: string;
  messages: readonly UnsentMessage[];
  /** Own messages that did arrive while others didn't: none of those is to be taken for one of these. */
  arrived: readonly string[];
}

export const NOTHING: Unsent = { draft: "", messages: [], arrived: [] };

export const isNothing = ({ draft, messages }: Unsent): boolean => draft.trim() === "" && messages.length === 0;

/** As it was kept. Nothing is sent by itself once the page has been loaded anew. */
export function readUnsent(kept: unknown): Unsent {
  const { draft, messages, arrived } = recordOf(kept);
  return {
    draft: textOf(draft),
    arrived: textsOf(arrived),
    messages: recordsOf(messages).map(({ clientId, body, createdAt, after, sentAt }) => ({
      clientId: textOf(clientId),
      body: textOf(body),
      createdAt: textOf(createdAt),
      status: "failed",
      ...((after === null || typeof after === "string") && { after }),
      ...(typeof sentAt === "string" && { sentAt }),
    })),
  };
}

/** As another page keeps it, which may be open and still wait for an answer: that long, and no longer. */
export function readElsewhere(kept: unknown, patience: number, now = Date.now()): Unsent {
  const unsent = readUnsent(kept);
  const sending = new Set(
    recordsOf(recordOf(kept).messages)
      .filter(
        ({ status, createdAt, sentAt }) =>
          status === "sending" && now - Date.parse(textOf(sentAt ?? createdAt)) < patience,
      )
      .map(({ clientId }) => clientId),
  );
  const messages = unsent.messages.map((each) =>
    sending.has(each.clientId) ? { ...each, status: "sending" as const } : each,
  );
  return { ...unsent, messages };
}

/** What several pages had of one conversation. Where two know a message, the first counts. */
export function together(left: readonly Unsent[]): Unsent {
  const messages = new Map(
    left.toReversed().flatMap((each) => each.messages.map((message) => [message.clientId, message])),
  );
  return {
    draft: joinedDrafts(left.map(({ draft }) => draft)),
    messages: [...messages.values()].sort((one, other) => Date.parse(one.createdAt) - Date.parse(other.createdAt)),
    arrived: [...new Set(left.flatMap(({ arrived }) => arrived))],
  };
}

export const withMessage = (unsent: Unsent, clientId: string, change: Partial<UnsentMessage>): Unsent => ({
  ...unsent,
  messages: unsent.messages.map((each) => (each.clientId === clientId ? { ...each, ...change } : each)),
});

/** One less that waits, since it has arrived (by this id) or is no longer wanted. */
export function withoutMessage(unsent: Unsent, clientId: string, id?: string): Unsent {
  const messages = unsent.messages.filter((each) => each.clientId !== clientId);
  return { ...unsent, messages, arrived: messages.length === 0 ? [] : id ? [...unsent.arrived, id] : unsent.arrived };
}

/**
 * What the next message comes after. A page that was asked for before the last own message was sent may come after its
 * answer, and knows nothing of it.
 */
export function newestOf(page: readonly Message[], sent: Message | null): string | null {
  const last = page.at(-1);
  const isOlder = sent && (!last || Date.parse(last.createdAt) < Date.parse(sent.createdAt));
  return (isOlder ? sent.id : last?.id) ?? null;
}

/**
 * Messages that the newest page holds already, since its answer was quicker than theirs, or theirs was lost: by the same
 * member, with the same words, newer than what was known when they were sent, and not the copy of another.
 */
export function foundAmong(
  { messages, arrived }: Unsent,
  page: readonly Message[],
  me: string,
): { clientId: string; id: string }[] {
  const taken = new Set(arrived);
  // Whoever says again what had failed hears in a moment which of the two has come.
  const isUnclear = (one: UnsentMessage) =>
    messages.some(
      (other) =>
        other !== one &&
        other.body === one.body &&
        other.after !== undefined &&
        [one.status, other.status].includes("sending"),
    );
  return messages.flatMap((message) => {
    const { clientId, body, after } = message;
    if (after === undefined || isUnclear(message)) return [];
    const since = page.slice(page.findIndex(({ id }) => id === after) + 1);
    const copy = since.find((each) => each.senderId === me && each.body === body && !taken.has(each.id));
    if (!copy) return [];
    taken.add(copy.id);
    return [{ clientId, id: copy.id }];
  });
}
