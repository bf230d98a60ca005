import { wordsOf } from "../../../backend/kept-words";
import { PATIENCE } from "../../../backend/transport/patience";
import { TYPED_TALK } from "../../../backend/transport/typed-words";
import { wordsHere } from "../../../backend/words-here";
import { isUuid } from "../../../kit/ids";
import { partner } from "../../../kit/publish";
import { parseJson } from "../../../kit/read";
import { sendingLine } from "../../../kit/sending-line";
import { deviceStore } from "../../../kit/storage";
import { friendly, normalizeError } from "../../contracts";
import { socialLayer } from "../../data";
import { toast } from "../../kit/toast";
import type { Message } from "../../records";
import {
  foundAmong,
  isNothing,
  NOTHING,
  newestOf,
  readElsewhere,
  together,
  type Unsent,
  withMessage,
  withoutMessage,
} from "./unsent";

/**
 * What a member has written in one conversation and hasn't arrived there. It goes on while the screen is left, and is kept
 * with the words that are typed into stories, so that the next page finds it again.
 */
export interface Outbox {
  now(): Unsent;
  /** Answers whether it outlasts the page. */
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

const open = new Map<string, ReturnType<typeof createOutbox>>();
const listeners = new Set<() => void>();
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

const placeOf = (member: string, conversationId: string): string => `${member}.${conversationId}`;

/** With what closed pages have left of the conversation. */
export async function openOutbox(member: string, conversationId: string): Promise<Outbox> {
  endWithConnection();
  const place = placeOf(member, conversationId);
  const here = open.get(place) ?? createOutbox(member, conversationId, place);
  open.set(place, here);
  await here.takeUp();
  return here.outbox;
}

/** What waits for its answer in any of the member's conversations, or didn't get one, by the conversation's id. */
export function unsentOf(member: string): (conversationId: string) => Unsent {
  const kept = wordsOf(deviceStore, member);
  return (conversationId) => {
    const place = placeOf(member, conversationId);
    const here = open.get(place)?.outbox.now();
    const elsewhere = kept.flatMap(({ [TYPED_TALK + place]: text }) =>
      text ? readElsewhere(parseJson(text), PATIENCE) : [],
    );
    return here ?? together(elsewhere);
  };
}

/** The conversations in which the member has written something that waits, also those that they can't open any more. */
export const unsentTalks = (member: string): string[] => {
  const before = TYPED_TALK + placeOf(member, "");
  const places = wordsOf(deviceStore, member).flatMap((words) => Object.keys(words));
  const ids = places.filter((place) => place.startsWith(before)).map((place) => place.slice(before.length));
  return [...new Set(ids.filter(isUuid))];
};

/** Hears whenever something has been sent, has arrived or has failed. */
export function hearOutboxes(changed: () => void): () => void {
  listeners.add(changed);
  return () => listeners.delete(changed);
}

function createOutbox(member: string, conversationId: string, place: string) {
  const key = TYPED_TALK + place;
  const words = wordsHere(member, place);
  let unsent: Unsent = NOTHING;
  let newest: string | null = null;
  let lastSent: Message | null = null;
  let listener: OutboxListener | null = null;
  let hasEnded = false;
  const inTurn = sendingLine(PATIENCE);

  const asText = () => (isNothing(unsent) ? "" : JSON.stringify(unsent));

  function change(next: Unsent): void {
    if (hasEnded) return;
    unsent = next;
    words.keep(key, asText());
    words.settle();
    for (const changed of listeners) changed();
  }

  const isWaiting = (clientId: string) => !hasEnded && unsent.messages.some((each) => each.clientId === clientId);

  function arrived(clientId: string, id: string, message?: Message): void {
    change(withoutMessage(unsent, clientId, id));
    listener?.arrived(clientId, id, message);
  }

  /** Its answer counts whenever it comes. */
  async function send(clientId: string): Promise<void> {
    const message = unsent.messages.find((each) => each.clientId === clientId);
    if (!message || hasEnded) return;
    const { body, after } = message;
    const isFirst = after === undefined;
    change(withMessage(unsent, clientId, { ...(isFirst && { after: newest }), sentAt: new Date().toISOString() }));
    const retry = isFirst ? undefined : { after: after === null ? null : { id: after }, others: unsent.arrived };
    const sent = await socialLayer().sendMessage(conversationId, body, clientId, retry);
    if (!isWaiting(clientId)) return;
    if (!lastSent || Date.parse(sent.createdAt) >= Date.parse(lastSent.createdAt)) {
      lastSent = sent;
      newest = sent.id;
    }
    arrived(clientId, sent.id, sent);
  }

  /** Answers false where a page has shown meanwhile that it has arrived. */
  function giveUp(clientId: string): boolean {
    if (!isWaiting(clientId)) return false;
    change(withMessage(unsent, clientId, { status: "failed" }));
    listener?.changed();
    return true;
  }

  async function deliver(clientId: string): Promise<void> {
    const isDone = partner("RerozoraInfrastructure")?.work.begin();
    try {
      await inTurn(() => send(clientId));
    } catch (failure) {
      if (giveUp(clientId)) toast(friendly(normalizeError(failure)), "error");
    } finally {
      isDone?.();
    }
  }

  const outbox: Outbox = {
    now: () => unsent,
    keepDraft(draft) {
      if (hasEnded) return false;
      unsent = { ...unsent, draft };
      return words.keep(key, asText());
    },
    send(body) {
      const clientId = `c${Date.now().toString(36)}${Math.random().toString(36).slice(2, 7).padEnd(5, "0")}`;
      const message = { clientId, body, createdAt: new Date().toISOString(), status: "sending" } as const;
      change({ ...unsent, draft: "", messages: [...unsent.messages, message] });
      void deliver(clientId);
    },
    retry(clientId) {
      change(withMessage(unsent, clientId, { status: "sending" }));
      void deliver(clientId);
    },
    discard: (clientId) => change(withoutMessage(unsent, clientId)),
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
    async takeUp() {
      const places = await words.leftOver();
      if (hasEnded) return;
      const known = unsent;
      words.takeUp(places, (left) => {
        // What is on its way here is known better than it is kept.
        unsent = together([unsent, ...left.map(({ [key]: text = "" }) => readElsewhere(parseJson(text), PATIENCE))]);
        return isNothing(unsent) ? {} : { [key]: asText() };
      });
      // Its page was closed before the answer, and it may still arrive: tried again too soon, it would be said twice.
      for (const { clientId, status, after, createdAt, sentAt = createdAt } of unsent.messages) {
        if (status !== "sending" || known.messages.some((each) => each.clientId === clientId)) continue;
        setTimeout(() => giveUp(clientId), after === undefined ? 0 : Date.parse(sentAt) + PATIENCE - Date.now());
      }
    },
    end() {
      hasEnded = true;
      unsent = NOTHING;
    },
  };
}
