/*
 * Draws the rows of the inbox as buttons. They hold no handlers: data-opens names the address a
 * row leads to, and data-key identifies the row. Only rows for listed conversations carry
 * data-conversation, which the inbox uses to open their menu.
 */
import { icon } from "../../chrome/icons/registry";
import { html, type Markup } from "../../kit/html";
import { hubQuery } from "../hub/address";
import { avatar, badgeMarkup } from "../kit/controls";
import { badgeCount, rel } from "../kit/format";
import type { Conversation } from "../records";
import { previewLine } from "./conversation-text";
import { conversationPicture } from "./picture";
import type { UnsentMessage } from "./thread/unsent";

/**
 * The keys are the possible states of an unsent message. The same state also goes into the row as
 * data-state.
 */
const STATUS = { sending: "Sending", failed: "Not delivered" };

/**
 * The count appears in full in the text, while the badge shows it as badgeCount formats it.
 */
export const requestsEntry = (count: number): Markup =>
  html`<button type="button" class="inbox-requests" data-key="requests" data-opens="${hubQuery("requests")}">
    ${icon("notification_message_preview")}
    <span><strong>Message requests</strong><small>${count} waiting for your reply</small></span>
    ${badgeMarkup(badgeCount(count))}
  </button>`;

/** For undelivered messages in a conversation that the member can no longer open. */
export const closedConversationRow = (id: string): Markup =>
  html`<button type="button" class="inbox-row" data-key="left-${id}" data-opens="${hubQuery("thread", { id })}">
    ${avatar({})}
    <span class="inbox-title"><strong>No longer available</strong></span>
    <span class="inbox-preview" data-state="failed">What you wrote wasn’t delivered</span>
  </button>`;

/**
 * An unsent message takes the place of the usual preview. A failed one with the body "Hi" reads
 * "Not delivered: Hi".
 */
export function conversationRow(conversation: Conversation, me: string, unsent?: UnsentMessage): Markup {
  const { id, kind, title, memberCount, muted, unreadCount, unreadExact, lastActivityAt } = conversation;
  const isUnread = unreadCount > 0;
  // Only an explicit false means that the number is inexact, and then a dot is shown. A missing
  // unreadExact counts as exact, here and in data-exact below.
  const badge = unreadExact === false ? "•" : badgeCount(unreadCount);
  // The aria-label replaces the button's content as its accessible name, so the preview has to be
  // attached separately through aria-describedby.
  return html`<button type="button" class="${isUnread ? "inbox-row unread" : "inbox-row"}" data-key="${id}"
      data-conversation="${id}" data-opens="${hubQuery("thread", { id })}"
      aria-label="${title}${isUnread && `, ${unreadCount} unread`}" aria-describedby="last-${id}">
    ${conversationPicture(conversation)}
    <span class="inbox-title">
      <strong>${title}</strong>
      ${kind === "group" && html`<small>· ${memberCount}</small>`}
      ${muted && html`<small class="chip">Muted</small>`}
    </span>
    <time>${rel(lastActivityAt)}</time>
    <span class="inbox-preview" id="last-${id}" data-state="${unsent?.status}">
      ${unsent ? `${STATUS[unsent.status]}: ${unsent.body}` : previewLine(conversation, me)}
    </span>
    ${
      isUnread &&
      html`<span class="${muted ? "social-badge quiet" : "social-badge"}" data-exact="${String(unreadExact !== false)}">
        ${badge}
      </span>`
    }
  </button>`;
}
