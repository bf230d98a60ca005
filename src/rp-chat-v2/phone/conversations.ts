import { newId } from "../../kit/ids";
import { reconcileAcknowledgements, replaceOptimistic } from "../../texting/message-state";
import { askPhone, messageIn, type PhoneMessage, readMessages } from "./service";

export interface Conversation {
  messages: PhoneMessage[];
  draft: string;
}

/** What is written in the phone's threads. It outlasts the phone's closing, as long as the page does. */
export interface Conversations {
  of(threadId: string): Conversation;
  read(rpId: string, threadId: string): Promise<void>;
  /** Sends the draft. */
  send(rpId: string, threadId: string): void;
  /** Sends a message again that has failed. */
  retry(rpId: string, threadId: string, messageId: string): void;
  /** How often something was sent or confirmed here. */
  changes(): number;
  /** Resolves once everything sent so far has been confirmed or has failed. */
  settled(): Promise<unknown>;
}

export function phoneConversations({ draw, tell }: { draw(): void; tell(text: string): void }): Conversations {
  const conversations = new Map<string, Conversation>();
  let changes = 0;
  let settled: Promise<unknown> = Promise.resolve();

  function conversationOf(threadId: string): Conversation {
    const known = conversations.get(threadId) ?? { messages: [], draft: "" };
    conversations.set(threadId, known);
    return known;
  }

  async function delivered(rpId: string, message: PhoneMessage, failed: string): Promise<void> {
    const { thread_id, local_request_id, body } = message;
    const known = conversationOf(thread_id);
    const mark = (local_status: "sending" | "failed") => {
      known.messages = known.messages.map((each) => (each.id === message.id ? { ...each, local_status } : each));
      draw();
    };
    mark("sending");
    changes += 1;
    try {
      const given = { thread_id, client_event_id: local_request_id, content: body };
      const answer = await askPhone("send_message", rpId, given);
      const confirmed = answer.ok === true ? messageIn(answer.message, thread_id) : null;
      if (!confirmed) throw new Error("unconfirmed");
      known.messages = replaceOptimistic(known.messages, message.id, confirmed) as PhoneMessage[];
      changes += 1;
      tell("");
    } catch {
      mark("failed");
      tell(failed);
    }
  }

  function deliver(rpId: string, message: PhoneMessage, failed: string): void {
    settled = Promise.all([settled, delivered(rpId, message, failed)]);
  }

  return {
    of: conversationOf,
    async read(rpId, threadId) {
      const incoming = await readMessages(rpId, threadId);
      const known = conversationOf(threadId);
      known.messages = reconcileAcknowledgements(known.messages, incoming) as PhoneMessage[];
    },
    send(rpId, threadId) {
      const known = conversationOf(threadId);
      const body = known.draft.trim();
      if (!body) return;
      const message = newMessage(threadId, body);
      known.draft = "";
      known.messages = [...known.messages, message];
      draw();
      deliver(rpId, message, "Message unconfirmed. Retry keeps the original request ID.");
    },
    retry(rpId, threadId, messageId) {
      const message = conversationOf(threadId).messages.find(({ id }) => id === messageId);
      if (message?.local_status === "failed") deliver(rpId, message, "Still unconfirmed. Please retry later.");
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
