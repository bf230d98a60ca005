/*
 * Turns a conversation's messages into markup. `bubbles` hands each message to `bubble` together
 * with the one before it, and that pair decides whether a day line is drawn and whether the
 * message continues a group. The member's own messages also get a receipt, worked out from the
 * events and the message's own state. Nothing is kept between drawings, so the same arguments lead
 * to the same choices.
 */
import { html, type Markup } from "../../../kit/html";
import type { TextingEvent } from "../../core/records";
import { participantReaders, readState, type ShownMessage } from "../../message-state";
import { avatar } from "../controls";
import { clockTime, dayLabel, isSameDay } from "../times";

export interface CastMember {
  id: string;
  name: string;
  avatar_url: string;
}

interface BubbleContext {
  members: readonly CastMember[];
  isGroup: boolean;
  /** Who has read what. */
  events: readonly TextingEvent[];
  /** The time zone of the story's clock. */
  zone: string;
  /** Whether the service recognises a message that is sent again. */
  canRetry: boolean;
}

/** The messages of a conversation, with a line for each new day. */
export const bubbles = (messages: readonly ShownMessage[], context: BubbleContext): Markup =>
  html`${messages.map((message, at) => bubble(message, messages[at - 1], context))}`;

/** A key that stays the same when the service confirms the message. */
export const keyOf = ({ id, local_request_id, client_event_id }: ShownMessage): string =>
  local_request_id ?? client_event_id ?? id;

/** Messages that somebody sends within this time of each other are shown as a group. */
const GROUPED_WITHIN = 120_000;

function bubble(message: ShownMessage, before: ShownMessage | undefined, context: BubbleContext): Markup {
  const { members, isGroup, zone, canRetry } = context;
  const isMine = message.sender_kind === "persona";
  // Story time goes first. A message without it is shown by its creation time, and then no zone is
  // passed on, because the story's zone applies to story times only.
  const at = message.story_at ?? message.created_at;
  const ownZone = message.story_at ? zone : undefined;
  const earlier = before && (before.story_at ?? before.created_at);
  // A change between story time and creation time also starts a new day line, since the two clocks
  // can't be compared.
  const isNewDay =
    !earlier || !isSameDay(at, earlier, ownZone) || Boolean(before?.story_at) !== Boolean(message.story_at);
  // Closeness is measured by creation time even where story time is shown. Messages 119,999 ms
  // apart can form a group, those 120,000 ms apart can't. A new day line always ends the group.
  const goesOn =
    !isNewDay &&
    before?.sender_kind === message.sender_kind &&
    before.participant_id === message.participant_id &&
    Date.parse(message.created_at) - Date.parse(before.created_at) < GROUPED_WITHIN;
  const sender = members.find((member) => member.id === String(message.participant_id));
  return html`
    ${isNewDay && html`<p class="tx-day" data-key="day-${message.id}">${dayLabel(at, ownZone)}</p>`}
    <article class="${`tx-message ${isMine ? "mine" : ""} ${goesOn ? "goes-on" : ""} ${message.local_status ?? ""}`}"
        data-key="${keyOf(message)}">
      ${!isMine && (goesOn ? html`<span class="tx-space"></span>` : avatar(sender?.avatar_url, "small"))}
      <div>
        ${!isMine && isGroup && !goesOn && html`<small class="muted">${sender?.name ?? "Unknown"}</small>`}
        <p dir="auto">${message.body}</p>
        <small class="tx-meta">${clockTime(at, ownZone)}${isMine && receipt(message, context)}</small>
        ${
          message.local_status === "failed" &&
          html`
            ${" "}
            <button type="button" class="btn text-link" data-act="retry" data-name="${message.id}"
              data-testid="retry-${message.id}">${canRetry ? "Retry" : "Check delivery"}</button>
            ${" "}
            <button type="button" class="btn text-link" data-act="discard" data-takes data-name="${message.id}">
              Discard
            </button>
          `
        }
      </div>
    </article>
  `;
}

function receipt(message: ShownMessage, { members, events }: BubbleContext): Markup {
  const readers = participantReaders(events, message.id, members);
  // A participant who has read the message outweighs the message's own state. With neither, it
  // counts as sent.
  const state = readers.length > 0 ? "read" : (readState(message) ?? "sent");
  const label = readers.length > 0 ? `Read by ${readers.join(", ")}` : RECEIPTS[state];
  // Only the read and delivered states have ticks. For the others the label itself is the visible
  // text.
  const mark = state === "read" ? "✓✓" : state === "delivered" ? "✓" : label;
  return html` <span class="${state}" role="img" title="${label}" aria-label="${label}">${mark}</span>`;
}

const RECEIPTS = { read: "Read", delivered: "Delivered", sending: "Sending…", failed: "Failed", sent: "Sent" };
