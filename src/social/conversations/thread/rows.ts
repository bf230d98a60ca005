/*
 * Builds the markup of the message log afresh from a snapshot of the conversation, and keeps no
 * state between draws. Loaded and unsent messages are first brought into one common shape, so that
 * day headings, grouping and bubbles treat them alike. Each entry is then compared with the one
 * before it, which decides whether a heading comes first and whether it continues a group. The
 * class names and data attributes written here are also an interface: the reading place finds
 * messages and the end of the log by them, and the buttons' actions reach the handlers of the
 * messages view.
 */
import "./rows.css";
import { emphasise } from "../../../chat-ui/emphasised";
import { rpBubbleHTML } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { timeFormatter } from "../../../kit/local-time";
import { button, empty } from "../../kit/controls";
import { clock } from "../../kit/format";
import type { Conversation, Message, ProfileSummary } from "../../records";
import { messageBody } from "../../safety";
import { ONCE_ACCEPTED } from "../confirm-request";
import { isDeclined } from "../conversation-text";
import type { UnsentMessage } from "./unsent";

const STATUS: Record<Message["status"], string> = {
  sending: "Sending…",
  sent: "Sent",
  delivered: "Delivered",
  read: "Read",
  failed: "Not delivered",
};

export interface Shown {
  conversation: Conversation;
  me: ProfileSummary;
  /** Oldest first. */
  messages: readonly Message[];
  /**
   * Must not repeat anything in `messages`: the lists are joined without comparison, so a message
   * in both would appear twice under one key. The view therefore removes arrived messages from the
   * outbox before it draws.
   */
  unsent: readonly UnsentMessage[];
  hasEarlier: boolean;
}

/**
 * A null `id` marks a message that is still in the outbox.
 */
type Entry = Omit<Message, "id"> & { id: string | null };

export function logRows({ conversation, me, messages, unsent, hasEarlier }: Shown): Markup {
  // Unsent messages go last whatever their time, so a failed one stays below newer messages that
  // have arrived.
  const entries: Entry[] = [...messages, ...unsent.map((each) => asEntry(each, conversation.id, me.id))];
  const isWriting = conversation.typingUserIds.length > 0;
  return html`
    ${
      hasEarlier &&
      html`<div class="talk-earlier" data-key="earlier">${button("Load earlier messages", { action: "earlier" })}</div>`
    }
    ${entries.length === 0 && !conversation.blocked && beginning(conversation, me.id)}
    ${entries.map((entry, at) => {
      const before = entries[at - 1];
      const day = dayOf(entry);
      const isNewDay = !before || dayOf(before) !== day;
      // A message keeps its `clientId` when it arrives, and so its element on the page.
      const key = entry.clientId ?? entry.id;
      return html`
        ${
          isNewDay &&
          html`<p class="talk-day" data-key="day ${day}"><span>${dayText(Date.parse(entry.createdAt))}</span></p>`
        }
        <div class="talk-message" data-key="${key}" data-state="${stateOf(entry)}"
            ${attributes({ "data-goes-on": !isNewDay && isContinuation(before, entry) })}>
          ${bubble(entry, conversation, me, at === entries.length - 1)}
        </div>
      `;
    })}
    ${
      isWriting &&
      html`<div class="talk-typing" data-key="typing" role="img" aria-label="Typing"><i></i><i></i><i></i></div>`
    }
  `;
}

const asEntry = ({ clientId, body, createdAt, status }: UnsentMessage, conversationId: string, me: string): Entry => ({
  id: null,
  clientId,
  conversationId,
  senderId: me,
  body,
  createdAt,
  editedAt: null,
  deletedAt: null,
  status,
});

/**
 * Gives false for a declined conversation, so that neither text invites the member to write.
 */
const beginning = (conversation: Conversation, me: string): Markup | false =>
  !isDeclined(conversation, me) &&
  (conversation.state === "request_outgoing"
    ? empty("Request sent", ONCE_ACCEPTED)
    : empty("Say hello", "This is the beginning of your conversation."));

const dayText = timeFormatter({ weekday: "short", day: "numeric", month: "short" });
/**
 * Uses the device's time zone. Messages at 23:59 and 00:01 there get separate headings, and the
 * second doesn't continue the first's group.
 */
const dayOf = ({ createdAt }: Entry): string => new Date(createdAt).toDateString();

/**
 * In milliseconds, measured from the previous message and not from the group's first: one sender's
 * messages at 10:00, 10:04 and 10:08 form one group, while a gap of exactly five minutes starts a
 * new one.
 */
const GROUPED_WITHIN = 5 * 60_000;

/**
 * Drops empty lines, so "a\n\nb" gives two paragraphs and an empty text gives none.
 */
const paragraphs = (text: string): Markup =>
  html`${text
    .split("\n")
    .filter((line) => line !== "")
    .map((line) => html`<p>${emphasise(line)}</p>`)}`;

/** Whether the same person wrote it shortly after the previous message. */
const isContinuation = (before: Entry, { senderId, createdAt }: Entry): boolean =>
  before.senderId === senderId && Date.parse(createdAt) - Date.parse(before.createdAt) < GROUPED_WITHIN;

/**
 * Deletion outranks the delivery status.
 */
const stateOf = ({ deletedAt, status }: Entry): string => (deletedAt ? "deleted" : status);

function bubble(entry: Entry, { participants }: Conversation, me: ProfileSummary, isTabStop: boolean): Markup {
  const { id, clientId, senderId, createdAt, editedAt, deletedAt, status } = entry;
  const isOwn = senderId === me.id;
  const author = participants.find(({ userId }) => userId === senderId)?.profile;
  const name = isOwn ? "You" : (author?.displayName ?? "Former member");
  // An own message that was edited and read shows its time, "Edited" and "Read"; a deleted one
  // shows only its time.
  const details = [clock(createdAt), editedAt && !deletedAt && "Edited", isOwn && !deletedAt && STATUS[status]].filter(
    Boolean,
  );
  // The outbox looks up the message to retry or discard by this value.
  const choices = attributes({ "data-value": clientId });
  // Only the last bubble is in the tab order. The menu is announced just for messages that have an
  // `id` and aren't deleted, matching those for which the view opens one.
  return rpBubbleHTML({
    direction: isOwn ? "outgoing" : "incoming",
    name,
    portrait: (isOwn ? me.avatarUrl : author?.avatarUrl) ?? "",
    id: id ?? clientId ?? "",
    label: isOwn ? "Your message" : `Message from ${name}`,
    extra: { tabindex: isTabStop ? 0 : -1, "aria-haspopup": id !== null && !deletedAt && "dialog" },
    contentHTML: paragraphs(deletedAt ? "Message deleted" : messageBody({ ...entry, id: id ?? "" })),
    actionsHTML: html`
      <small class="talk-meta">${details.join(" · ")}</small>
      ${
        status === "failed" &&
        html`<span class="talk-choices">
          <button type="button" data-action="retry" ${choices}>Retry</button>
          <button type="button" data-action="discard" ${choices}>Discard</button>
        </span>`
      }
    `,
  });
}
