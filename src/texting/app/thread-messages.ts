import { QUICK_CALL_TIMEOUT } from "../../backend/transport/fetch-timeout";
import { isUnanswered } from "../../kit/reason";
import { sendQueue } from "../../kit/send-queue";
import { callTexting } from "../client";
import type { TextingMessage } from "../core/records";
import {
  isTemp,
  reconcileAcknowledgements,
  reconcileMessages,
  replaceOptimistic,
  type ShownMessage,
} from "../message-state";
import { unsentTexts } from "../unsent-texts";

interface Answer {
  sent?: TextingMessage;
  reply?: { messages?: TextingMessage[] } | null;
  reply_error?: { message: string };
}

interface OutgoingText {
  body: string;
  key: string;
}

/** The screen that shows the conversation now. */
interface ThreadScreen {
  /** Whether the service recognises a message that is sent again. */
  canRetry: boolean;
  changed(isNew: boolean): void;
  fail(failure: unknown): void;
}

/**
 * The messages of one conversation. It also sends those that the service doesn't have yet, even after the screen was
 * left.
 */
export type ThreadMessages = ReturnType<typeof createThreadMessages>;

export function createThreadMessages(id: string) {
  const unsent = unsentTexts<ShownMessage>(`texting.${id}`);
  const enqueue = sendQueue(QUICK_CALL_TIMEOUT);
  let items: readonly ShownMessage[] = [];
  let screen: ThreadScreen = { canRetry: false, changed() {}, fail() {} };
  /** How many messages wait to be sent or for their answer. */
  let sendingCount = 0;
  /** Whether a reply is being requested. Several quick messages get a single reply. */
  let isAnswering = false;
  /** The last message that has arrived and needs a reply. A reply that was lost is requested once more. */
  let unanswered: (OutgoingText & { isAskedAgain?: boolean }) | null = null;

  /** Why no character answers. Empty after the next reply. */
  let noReplyReason = "";

  function setItems(next: readonly ShownMessage[]): void {
    items = next;
    unsent.keep(items);
  }

  async function ask({ body, key }: OutgoingText, reply: boolean): Promise<Answer> {
    const answer = await callTexting<Answer>("send", { thread_id: id, text: body, idempotency_key: key, reply });
    if (reply) noReplyReason = answer.reply_error?.message ?? "";
    return answer;
  }

  /** Replaces the temporary message with the stored one, and adds the replies. */
  function take({ key }: OutgoingText, { sent, reply }: Answer): void {
    if (!sent) throw new Error("Server has not confirmed the message. Please refresh before retrying.");
    const replies = reply?.messages ?? [];
    setItems(reconcileMessages(replaceOptimistic(items, temporaryId(key), sent), replies));
    screen.changed(replies.length > 0);
  }

  function noteUnanswered(text: OutgoingText): void {
    if (screen.canRetry && !isAnswering) unanswered = text;
  }

  /** Sends the message again with the same key, which stores nothing but returns a reply. */
  async function askForReply(): Promise<void> {
    const text = unanswered;
    if (!text || isAnswering || sendingCount > 0) return;
    isAnswering = true;
    unanswered = null;
    try {
      take(text, await ask(text, true));
    } catch (failure) {
      if (isUnanswered(failure) && !text.isAskedAgain) unanswered = { ...text, isAskedAgain: true };
      else screen.fail(failure);
    }
    isAnswering = false;
  }

  async function deliver(text: OutgoingText): Promise<void> {
    const mark = (local_status: "sending" | "failed") => {
      setItems(items.map((message) => (message.id === temporaryId(text.key) ? { ...message, local_status } : message)));
      screen.changed(false);
    };
    mark("sending");
    // A reply takes long. If the service recognises repeated messages, all messages are sent first and then get a
    // single reply.
    const asksAtOnce = !screen.canRetry && !isAnswering;
    if (asksAtOnce) isAnswering = true;
    sendingCount += 1;
    try {
      take(text, await enqueue(() => ask(text, asksAtOnce)));
      noteUnanswered(text);
    } catch (failure) {
      mark("failed");
      screen.fail(failure);
    }
    sendingCount -= 1;
    if (asksAtOnce) isAnswering = false;
    await askForReply();
  }

  /** Adds what the service has. A message whose answer was lost may be among it, and then still needs its reply. */
  function addStored(stored: readonly TextingMessage[]): void {
    const waiting = items.filter(isTemp);
    setItems(reconcileAcknowledgements(items, stored));
    const known = new Set(items.map((message) => message.id));
    const found = waiting.findLast((message) => message.local_status === "failed" && !known.has(message.id));
    if (found?.local_request_id) noteUnanswered({ body: found.body, key: found.local_request_id });
    void askForReply();
  }

  return {
    items: () => items,
    noReplyReason: () => noReplyReason,
    text: unsent.text,
    write: unsent.write,
    addStored,
    async open(shown: ThreadScreen, stored: readonly TextingMessage[]): Promise<void> {
      screen = shown;
      // This page knows the state of its own messages better than the stored copy does.
      items = reconcileMessages(await unsent.takeOver(), items);
      addStored(stored);
    },
    /** Resolves once the message and its reply have arrived or failed. */
    send(message: ShownMessage & { local_request_id: string }): Promise<void> {
      setItems(reconcileMessages(items, [message]));
      return deliver({ body: message.body, key: message.local_request_id });
    },
    retry: deliver,
    discard: (message: ShownMessage) => setItems(items.filter((each) => each !== message)),
  };
}

export const temporaryId = (key: string): string => `tmp-${key}`;
