import type { KeptWords } from "../../../backend/kept-words";
import { parseJson } from "../../../kit/read";
import type { SendingLine } from "../../../kit/sending-line";
import type { Message } from "../../records";
import { isNothing, joinedUnsent, NOTHING, readUnsent, type Unsent, withMessage, without } from "./unsent";

/**
 * What a member has written in one conversation and hasn't arrived there. It goes on while the screen is left, and is
 * kept with the words that are typed into stories, so that the next page finds it again.
 */
export interface Outbox {
  now(): Unsent;
  /** Returns whether it outlasts the page. */
  keepDraft(text: string): boolean;
  send(body: string): void;
  retry(clientId: string): void;
  discard(clientId: string): void;
  /** A page of the conversation may hold messages whose answer was lost. */
  compare(page: readonly Message[]): void;
  /** For the screen that shows the conversation now; one at a time. Returns a function that stops the listening. */
  hear(listener: OutboxListener): () => void;
  /** Finds what closed pages have left of the conversation. */
  takeUp(): Promise<void>;
  /** Nothing goes out any more. What is kept stays, for whoever is connected next, if it is theirs. */
  end(): void;
}

export interface OutboxListener {
  /** One couldn't be delivered. */
  failed(): void;
  arrived(message: Message): void;
}

export interface OutboxPartners {
  words: KeptWords;
  /** Where among the words it lies. */
  key: string;
  inTurn: SendingLine;
  /** Known by its `clientId`, a message is said once, however often it is sent. */
  deliver(message: Pick<Message, "body"> & { clientId: string }): Promise<Message>;
  changed(): void;
  tell(failure: unknown): void;
}

export function createOutbox({ words, key, inTurn, deliver, changed, tell }: OutboxPartners): Outbox {
  let unsent = NOTHING;
  let listener: OutboxListener | null = null;
  let hasEnded = false;

  const asText = () => (isNothing(unsent) ? "" : JSON.stringify(unsent));
  const waiting = (clientId: string) => unsent.messages.find((each) => each.clientId === clientId);

  function change(next: Unsent): void {
    if (hasEnded) return;
    unsent = next;
    words.keep(key, asText());
    words.settle();
    changed();
  }

  async function send(clientId: string): Promise<void> {
    const message = waiting(clientId);
    if (!message) return;
    const sent = await deliver(message);
    // Its answer counts whenever it comes, unless a page has shown the message already.
    if (!waiting(clientId)) return;
    change(without(unsent, new Set([clientId])));
    listener?.arrived(sent);
  }

  async function sendInTurn(clientId: string): Promise<void> {
    try {
      await inTurn(() => send(clientId));
    } catch (failure) {
      if (!waiting(clientId)) return;
      change(withMessage(unsent, clientId, { status: "failed" }));
      listener?.failed();
      tell(failure);
    }
  }

  return {
    now: () => unsent,
    keepDraft(draft) {
      if (hasEnded) return false;
      unsent = { ...unsent, draft };
      return words.keep(key, asText());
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
    compare(page) {
      const left = without(unsent, new Set(page.map(({ clientId }) => clientId)));
      if (left.messages.length < unsent.messages.length) change(left);
    },
    hear(next) {
      listener = next;
      return () => {
        if (listener === next) listener = null;
      };
    },
    async takeUp() {
      const places = await words.leftOver();
      if (hasEnded) return;
      words.takeUp(places, (left) => {
        // What is on its way here is known better than it is kept.
        unsent = joinedUnsent([unsent, ...left.map(({ [key]: text = "" }) => readUnsent(parseJson(text)))]);
        return isNothing(unsent) ? {} : { [key]: asText() };
      });
    },
    end() {
      hasEnded = true;
      unsent = NOTHING;
    },
  };
}
