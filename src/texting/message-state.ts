import type { TextingEvent, TextingMessage } from "./core/records";

/** A message as the conversation shows it, also before the service has confirmed it. */
export interface ShownMessage extends TextingMessage {
  /** The key it was sent with. */
  local_request_id?: string;
  local_status?: "sending" | "failed";
  failure_message?: string;
}

type Person = { id: string; name: string };

export const isTemp = ({ id }: Pick<ShownMessage, "id">): boolean => String(id).startsWith("tmp-");

const compare = (one: string, other: string): number => (one < other ? -1 : one > other ? 1 : 0);

/** Messages that the service hasn't confirmed have no time from it yet. They come last, in the order of writing. */
export const messageOrder = (one: ShownMessage, other: ShownMessage): number => {
  if (isTemp(one) || isTemp(other)) return Number(isTemp(one)) - Number(isTemp(other));
  return byTime(one, other);
};

const byTime = (one: ShownMessage, other: ShownMessage): number =>
  compare(one.created_at ?? "", other.created_at ?? "") ||
  (one.seq ?? 0) - (other.seq ?? 0) ||
  compare(String(one.id), String(other.id));

/** Joins two lists in order. If both have a message, the fields of the incoming one win. */
export function reconcileMessages(
  existing: readonly ShownMessage[] = [],
  incoming: readonly ShownMessage[] = [],
): ShownMessage[] {
  const known = new Map<string, ShownMessage>();
  for (const message of [...existing, ...incoming]) {
    if (message.id) known.set(String(message.id), { ...known.get(String(message.id)), ...message });
  }
  return [...known.values()].sort(messageOrder);
}

/**
 * The same, but removes the temporary copies of messages that have arrived. They are matched by their keys, never by
 * their text.
 */
export function reconcileAcknowledgements(
  existing: readonly ShownMessage[],
  incoming: readonly ShownMessage[],
): ShownMessage[] {
  const arrived = new Set(
    incoming.flatMap(({ sender_kind, client_event_id }) =>
      sender_kind === "persona" && client_event_id ? [String(client_event_id)] : [],
    ),
  );
  const waiting = existing.filter(
    (message) => !isTemp(message) || !message.local_request_id || !arrived.has(message.local_request_id),
  );
  return reconcileMessages(waiting, incoming);
}

export const replaceOptimistic = (
  list: readonly ShownMessage[],
  temporaryId: string,
  confirmed?: ShownMessage | null,
): ShownMessage[] =>
  reconcileMessages(
    list.filter(({ id }) => String(id) !== String(temporaryId)),
    confirmed ? [confirmed] : [],
  );

/**
 * Whether a message may be shown. Replies are stored before they are due by the service's time. The member's own
 * messages are always shown.
 */
export function deliveredByBackend(message: ShownMessage, now: number): boolean {
  if (message.sender_kind === "persona") return true;
  if (!message.delivered_at) return false;
  const stamp = Date.parse(message.delivered_at);
  return Boolean(message.read_at) || Number.isNaN(stamp) || stamp <= now;
}

export function readState(message: ShownMessage): "read" | "delivered" | "sending" | "failed" | "sent" | null {
  if (message.sender_kind !== "persona") return null;
  if (message.read_at) return "read";
  if (message.delivered_at) return "delivered";
  return message.local_status ?? (isTemp(message) ? "sending" : "sent");
}

export function participantReaders(
  events: readonly TextingEvent[],
  messageId: string,
  participants: readonly Person[],
): string[] {
  const readers = events.flatMap(({ event_type, message_id, participant_id }) => {
    if (event_type !== "read" || String(message_id) !== String(messageId)) return [];
    return participants.find(({ id }) => id === participant_id)?.name ?? [];
  });
  return [...new Set(readers)];
}

export function participantTyping(
  events: readonly TextingEvent[],
  participants: readonly Person[],
  now: number,
): string[] {
  const typing = new Set<string>();
  for (const event of [...events].sort((one, other) => compare(one.created_at, other.created_at))) {
    const name = participants.find(({ id }) => id === event.participant_id)?.name;
    if (!name || event.event_type === "read") continue;
    // A typing event without an end is ignored, or it would be shown for ever.
    const isTyping = event.event_type === "typing_start" && Date.parse(event.expires_at ?? "") > now;
    if (isTyping) typing.add(name);
    else typing.delete(name);
  }
  return [...typing];
}

export function typingLabel(names: readonly string[]): string {
  if (names.length === 0) return "";
  const last = names.at(-1);
  const listed = names.length < 3 ? names.join(" and ") : `${names.slice(0, -1).join(", ")}, and ${last}`;
  return `${listed} ${names.length === 1 ? "is" : "are"} typing…`;
}

export const nearBottom = (
  { scrollHeight, scrollTop, clientHeight }: Pick<Element, "scrollHeight" | "scrollTop" | "clientHeight">,
  threshold = 100,
): boolean => scrollHeight - scrollTop - clientHeight <= threshold;
