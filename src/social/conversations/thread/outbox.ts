import { PATIENCE } from "../../../backend/transport/patience";
import { keepTyped, TYPED_TALK } from "../../../backend/transport/typed-words";
import { partner } from "../../../kit/publish";
import { serialQueue } from "../../../kit/serial-queue";
import { readJson, tabStore } from "../../../kit/storage";
import { withTimeout } from "../../../kit/wait";
import { friendly, normalizeError, SocialError } from "../../contracts";
import { socialLayer } from "../../data";
import { toast } from "../../kit/toast";
import type { Message } from "../../records";
import {
  foundAmong,
  isNothing,
  NOTHING,
  newestOf,
  readUnsent,
  type Unsent,
  withMessage,
  withoutMessage,
} from "./unsent";

/**
 * What a member has written in one conversation and hasn't arrived there. It goes on while the screen is left, and is kept
 * with the words that are typed into stories, so that a reload finds it again.
 */
export interface Outbox {
  now(): Unsent;
  /** Answers whether the tab keeps it. */
  keepDraft(text: string): boolean;
  send(body: string): void;
  retry(clientId: string): void;
  discard(clientId: string): void;
  /** The newest page shows what is known, and perhaps messages whose answer was lost. */
  compare(page: readonly Message[]): void;
  /** Whoever shows the conversation now; one at a time. What it answers ends that. */
  hear(listener: OutboxListener): () => void;
}

export interface OutboxListener {
  changed(): void;
  /** This one is the message with that id now. The message itself is at hand when its sending was just answered. */
  arrived(clientId: string, id: string, message?: Message): void;
}

const open = new Map<string, { outbox: Outbox; end(): void }>();
let isListening = false;

/** Whoever is connected next finds what is kept, if it is theirs; nothing goes out in their name. */
function endWithConnection(): void {
  if (isListening) return;
  isListening = true;
  socialLayer().onChange((change) => {
    if (change !== "adapter") return;
    for (const { end } of open.values()) end();
    open.clear();
  });
}

export function outboxOf(member: string, conversationId: string): Outbox {
  endWithConnection();
  const key = `${TYPED_TALK}${member}.${conversationId}`;
  const known = open.get(key);
  if (known) return known.outbox;
  const made = createOutbox(member, conversationId, key);
  open.set(key, made);
  return made.outbox;
}

function createOutbox(member: string, conversationId: string, key: string) {
  let unsent: Unsent = readJson(tabStore, key, readUnsent);
  let newest: string | null = null;
  let lastSent: Message | null = null;
  let listener: OutboxListener | null = null;
  let hasEnded = false;
  /** One after the other, so that they arrive in the order in which they were said. */
  const deliveries = serialQueue();

  function change(next: Unsent): boolean {
    if (hasEnded) return false;
    unsent = next;
    return keepTyped(tabStore, member, key, isNothing(unsent) ? "" : JSON.stringify(unsent));
  }

  function arrived(clientId: string, id: string, message?: Message): void {
    change(withoutMessage(unsent, clientId, id));
    listener?.arrived(clientId, id, message);
  }

  async function deliver(clientId: string): Promise<void> {
    const message = unsent.messages.find((each) => each.clientId === clientId);
    if (!message || hasEnded) return;
    const { body, after } = message;
    const isFirst = after === undefined;
    if (isFirst) change(withMessage(unsent, clientId, { after: newest }));
    const isDone = partner("RerozoraInfrastructure")?.work.begin();
    try {
      const retry = isFirst ? undefined : { after: after === null ? null : { id: after }, others: unsent.arrived };
      const sending = socialLayer().sendMessage(conversationId, body, clientId, retry);
      // One that hangs must not hold up the others.
      const sent = await withTimeout(sending, PATIENCE, (): never => {
        throw new SocialError("NETWORK");
      });
      if (hasEnded) return;
      lastSent = sent;
      newest = sent.id;
      arrived(clientId, sent.id, sent);
    } catch (failure) {
      // A page may have shown meanwhile that it has arrived.
      if (hasEnded || !unsent.messages.some((each) => each.clientId === clientId)) return;
      change(withMessage(unsent, clientId, { status: "failed" }));
      listener?.changed();
      toast(friendly(normalizeError(failure)), "error");
    } finally {
      isDone?.();
    }
  }

  const outbox: Outbox = {
    now: () => unsent,
    keepDraft: (draft) => change({ ...unsent, draft }),
    send(body) {
      const clientId = `c${Date.now().toString(36)}${Math.random().toString(36).slice(2, 7).padEnd(5, "0")}`;
      const message = { clientId, body, createdAt: new Date().toISOString(), status: "sending" } as const;
      change({ ...unsent, draft: "", messages: [...unsent.messages, message] });
      void deliveries.add(() => deliver(clientId));
    },
    retry(clientId) {
      change(withMessage(unsent, clientId, { status: "sending" }));
      void deliveries.add(() => deliver(clientId));
    },
    discard: (clientId) => void change(withoutMessage(unsent, clientId)),
    compare(page) {
      newest = newestOf(page, lastSent);
      for (const { clientId, id } of foundAmong(unsent, page, member)) arrived(clientId, id);
    },
    hear(next) {
      listener = next;
      return () => {
        if (listener === next) listener = null;
      };
    },
  };
  return {
    outbox,
    end() {
      hasEnded = true;
      unsent = NOTHING;
    },
  };
}
