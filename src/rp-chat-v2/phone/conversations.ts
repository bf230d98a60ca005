import { QUICK_CALL_TIMEOUT } from "../../backend/transport/fetch-timeout";
import { newId } from "../../kit/ids";
import { recordOf } from "../../kit/read";
import { type SendQueue, sendQueue } from "../../kit/send-queue";
import {
  isTemp,
  messageOrder,
  reconcileAcknowledgements,
  reconcileMessages,
  replaceOptimistic,
  type ShownMessage,
} from "../../texting/message-state";
import { type UnsentTexts, unsentTexts } from "../../texting/unsent-texts";
import { askPhone, messageIn, type PhoneMessage, readMessages } from "./service";

interface Conversation {
  messages: readonly PhoneMessage[];
  unsent: UnsentTexts<PhoneMessage>;
  enqueue: SendQueue;
}

/**
 * The messages and drafts in the phone's threads. They are kept when the phone closes. Drafts and unsent messages are
 * also kept when the tab closes.
 */
export interface Conversations {
  /** Restores the messages that closed pages couldn't send. */
  open(threadId: string): Promise<void>;
  messages(threadId: string): readonly PhoneMessage[];
  draft(threadId: string): string;
  write(threadId: string, draft: string): void;
  read(rpId: string, threadId: string): Promise<void>;
  /** Sends the draft. */
  send(rpId: string, threadId: string): void;
  /** Sends a failed message again. */
  retry(rpId: string, threadId: string, messageId: string): void;
  /** Removes a failed message. */
  discard(threadId: string, messageId: string): void;
  /** A number that rises whenever a message is sent or confirmed. */
  changes(): number;
  /** Resolves once everything sent so far has been confirmed or has failed. */
  settled(): Promise<unknown>;
}

/** Sorts messages by the numbers that the service has given them. Their times may be in another order. */
export const sortMessages = (messages: readonly ShownMessage[]): PhoneMessage[] =>
  ([...messages] as PhoneMessage[]).sort(
    (one, other) => (isTemp(one) || isTemp(other) ? 0 : one.seq - other.seq) || messageOrder(one, other),
  );

const hasFailed = ({ local_status }: ShownMessage): boolean => local_status === "failed";

export function phoneConversations({
  draw,
  showStatus,
}: {
  draw(): void;
  showStatus(text: string): void;
}): Conversations {
  const conversations = new Map<string, Conversation>();
  let changes = 0;
  let settled: Promise<unknown> = Promise.resolve();

  function conversationOf(threadId: string): Conversation {
    const conversation = conversations.get(threadId) ?? {
      messages: [],
      unsent: unsentTexts<PhoneMessage>(`phone.${threadId}`),
      enqueue: sendQueue(QUICK_CALL_TIMEOUT),
    };
    conversations.set(threadId, conversation);
    return conversation;
  }

  function setMessages(threadId: string, messages: readonly ShownMessage[]): void {
    const conversation = conversationOf(threadId);
    conversation.messages = sortMessages(messages);
    conversation.unsent.keep(conversation.messages);
  }

  async function sendAndConfirm(rpId: string, message: PhoneMessage, failureText: string): Promise<void> {
    const { thread_id, local_request_id, body } = message;
    const conversation = conversationOf(thread_id);
    const mark = (local_status: "sending" | "failed") => {
      const marked = conversation.messages.map((each) => (each.id === message.id ? { ...each, local_status } : each));
      setMessages(thread_id, marked);
      draw();
    };
    mark("sending");
    changes += 1;
    try {
      const given = { thread_id, client_event_id: local_request_id, content: body };
      const answer = await conversation.enqueue(() => askPhone("send_message", rpId, given));
      // The service's answer may leave out what it was sent.
      const sent = { ...given, sender_kind: "user", created_at: message.created_at };
      const confirmed = answer.ok === true ? messageIn({ ...sent, ...recordOf(answer.message) }, thread_id) : null;
      if (!confirmed) throw new Error("unconfirmed");
      setMessages(thread_id, replaceOptimistic(conversation.messages, message.id, confirmed));
      changes += 1;
      showStatus("");
    } catch {
      mark("failed");
      // The message may have been read from the service in the meantime.
      showStatus(conversation.messages.some(hasFailed) ? failureText : "");
    }
  }

  function deliver(rpId: string, message: PhoneMessage, failureText: string): void {
    settled = Promise.all([settled, sendAndConfirm(rpId, message, failureText)]);
  }

  return {
    async open(threadId) {
      const conversation = conversationOf(threadId);
      const unsentMessages = await conversation.unsent.takeOver();
      // For messages that are being sent, the state in memory is newer than the stored one.
      setMessages(threadId, reconcileMessages(unsentMessages, conversation.messages));
    },
    messages: (threadId) => conversationOf(threadId).messages,
    draft: (threadId) => conversationOf(threadId).unsent.text(),
    write: (threadId, draft) => conversationOf(threadId).unsent.write(draft),
    async read(rpId, threadId) {
      const conversation = conversationOf(threadId);
      const before = new Set(conversation.messages.map(({ id }) => id));
      const incoming = await readMessages(rpId, threadId);
      // A message that the service no longer returns was deleted there.
      const staying = conversation.messages.filter((message) => isTemp(message) || !before.has(message.id));
      setMessages(threadId, reconcileAcknowledgements(staying, incoming));
      if (staying.some(hasFailed) && !conversation.messages.some(hasFailed)) showStatus("");
    },
    send(rpId, threadId) {
      const conversation = conversationOf(threadId);
      const body = conversation.unsent.text().trim();
      if (!body) return;
      const message = newMessage(threadId, body);
      conversation.unsent.write("");
      setMessages(threadId, [...conversation.messages, message]);
      draw();
      deliver(rpId, message, "Message unconfirmed. Retry keeps the original request ID.");
    },
    retry(rpId, threadId, messageId) {
      const message = conversationOf(threadId).messages.find(({ id }) => id === messageId);
      if (message?.local_status === "failed") deliver(rpId, message, "Still unconfirmed. Please retry later.");
    },
    discard(threadId, messageId) {
      const { messages } = conversationOf(threadId);
      setMessages(
        threadId,
        messages.filter(({ id, local_status }) => id !== messageId || local_status !== "failed"),
      );
      draw();
    },
    changes: () => changes,
    settled: () => settled,
  };
}

function newMessage(threadId: string, body: string): PhoneMessage {
  const key = newId();
  return {
    id: `tmp-${key}`,
    local_request_id: key,
    local_status: "sending",
    thread_id: threadId,
    scenario_id: "",
    sender_kind: "persona",
    sender: "",
    readBy: [],
    body,
    seq: 0,
    created_at: new Date().toISOString(),
    story_at: null,
  };
}
