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
import { createOutbox, type Outbox } from "./outbox";
import { NOTHING, readUnsent, together, type Unsent } from "./unsent";

/** What the members of this device have written in their conversations and hasn't arrived. */
const open = new Map<string, Outbox>();
const listeners = new Set<() => void>();
let isListening = false;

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
  const outbox = open.get(place) ?? outboxAt(member, conversationId, place);
  open.set(place, outbox);
  await outbox.takeUp();
  return outbox;
}

function outboxAt(member: string, conversationId: string, place: string): Outbox {
  const line = sendingLine(PATIENCE);
  return createOutbox({
    words: wordsHere(member, place),
    key: TYPED_TALK + place,
    inTurn(send) {
      const isDone = partner("RerozoraInfrastructure")?.work.begin();
      return line(send).finally(isDone);
    },
    deliver: ({ body, clientId }) => socialLayer().sendMessage(conversationId, body, clientId),
    changed() {
      for (const changed of listeners) changed();
    },
    tell: (failure) => toast(friendly(normalizeError(failure)), "error"),
  });
}

/** What waits for its answer in any of the member's conversations, or didn't get one, by the conversation's id. */
export function unsentOf(member: string): (conversationId: string) => Unsent {
  const kept = wordsOf(deviceStore, member);
  return (conversationId) => {
    const place = placeOf(member, conversationId);
    const left = kept.flatMap(({ [TYPED_TALK + place]: text }) => (text ? [readUnsent(parseJson(text))] : []));
    return together([open.get(place)?.now() ?? NOTHING, ...left]);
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
