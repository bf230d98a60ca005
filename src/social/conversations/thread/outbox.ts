import type { UnsentStore } from "../../../backend/unsent-store";
import { parseJson } from "../../../kit/read";
import type { SendQueue } from "../../../kit/send-queue";
import type { Message } from "../../records";
import { isNothing, joinUnsent, NOTHING, readUnsent, type Unsent, withMessage, without } from "./unsent";

/**
 * A member's draft and undelivered messages in one conversation. Sending goes on after the member leaves the screen.
 * The outbox is stored on the device, so a closed or reloaded tab loses nothing.
 */
export interface Outbox {
  now(): Unsent;
  /** Returns whether the draft would survive if the tab were closed. */
  keepDraft(text: string): boolean;
  send(body: string): void;
  retry(clientId: string): void;
  discard(clientId: string): void;
  /** Drops the messages that are in this page of the conversation: they arrived, and only the answer was lost. */
  removeArrived(page: readonly Message[]): void;
  /** Sets the only listener: the screen that shows the conversation now. Returns a function that removes it. */
  setListener(listener: OutboxListener): () => void;
  /** Adds what closed tabs left unsent in this conversation. */
  takeOver(): Promise<void>;
  /** Stops sending. What is stored stays on the device for this member's next visit. */
  end(): void;
}

export interface OutboxListener {
  /** A message couldn't be delivered. */
  failed(): void;
  arrived(message: Message): void;
}

export interface OutboxParts {
  store: UnsentStore;
  /** The key under which `store` keeps the outbox. */
  key: string;
  enqueue: SendQueue;
  /** May be called again for the same message: the service recognises its `clientId` and posts it only once. */
  deliver(message: Pick<Message, "body"> & { clientId: string }): Promise<Message>;
  changed(): void;
  showFailure(failure: unknown): void;
}

export function createOutbox({ store, key, enqueue, deliver, changed, showFailure }: OutboxParts): Outbox {
  let unsent = NOTHING;
  let listener: OutboxListener | null = null;
  let hasEnded = false;

  const asText = () => (isNothing(unsent) ? "" : JSON.stringify(unsent));
  const unsentMessage = (clientId: string) => unsent.messages.find((each) => each.clientId === clientId);

  function change(next: Unsent): void {
    if (hasEnded) return;
    unsent = next;
    store.keep(key, asText());
    store.settle();
    changed();
  }

  async function send(clientId: string): Promise<void> {
    const message = unsentMessage(clientId);
    if (!message) return;
    const sent = await deliver(message);
    // A page of the conversation may have shown the message before this answer came.
    if (!unsentMessage(clientId)) return;
    change(without(unsent, new Set([clientId])));
    listener?.arrived(sent);
  }

  async function sendInTurn(clientId: string): Promise<void> {
    try {
      await enqueue(() => send(clientId));
    } catch (failure) {
      if (!unsentMessage(clientId)) return;
      change(withMessage(unsent, clientId, { status: "failed" }));
      listener?.failed();
      showFailure(failure);
    }
  }

  return {
    now: () => unsent,
    keepDraft(draft) {
      if (hasEnded) return false;
      unsent = { ...unsent, draft };
      return store.keep(key, asText());
    },
    send(body) {
      const clientId = `c${Date.now().toString(36)}${Math.random().toString(36).slice(2, 7).padEnd(5, "0")}`;
      const message = { clientId, body, createdAt: new Date().toISOString(), status: "sending" } as const;
      change({ draft: "", messages: [...unsent.messages, message] });
      void sendInTurn(clientId);
    },
    retry(clientId) {
      change(withMessage(unsent, clientId, { status: "sending" }));
      void sendInTurn(clientId);
    },
    discard: (clientId) => change(without(unsent, new Set([clientId]))),
    removeArrived(page) {
      const left = without(unsent, new Set(page.map(({ clientId }) => clientId)));
      if (left.messages.length < unsent.messages.length) change(left);
    },
    setListener(next) {
      listener = next;
      return () => {
        if (listener === next) listener = null;
      };
    },
    async takeOver() {
      const places = await store.leftOver();
      if (hasEnded) return;
      store.takeOver(places, (left) => {
        // This tab comes first: it knows the state of its own messages better than the stored copy does.
        unsent = joinUnsent([unsent, ...left.map(({ [key]: text = "" }) => readUnsent(parseJson(text)))]);
        return isNothing(unsent) ? {} : { [key]: asText() };
      });
    },
    end() {
      hasEnded = true;
      unsent = NOTHING;
    },
  };
}
