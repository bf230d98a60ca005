import "./inbox.css";
import { icon } from "../../chrome/icons/registry";
import { listenForMenu } from "../../conversation/open-menu";
import { html, type Markup } from "../../kit/html";
import { redraw } from "../../kit/redraw";
import { serialQueue } from "../../kit/serial-queue";
import { socialLayer } from "../data";
import { hubQuery } from "../hub/address";
import type { SocialView } from "../hub/view";
import { avatar, badgeMarkup, button, empty, iconButton } from "../kit/controls";
import { badgeCount, rel } from "../kit/format";
import { onPress } from "../kit/press";
import { menu } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Conversation, Message } from "../records";
import { conversationPicture } from "./picture";
import { hearOutboxes, unsentTalks } from "./thread/outboxes";
import { NOTHING, type Unsent, type UnsentMessage, without } from "./thread/unsent";
import { matching, previewLine } from "./words";

const LOOKS_AGAIN_AFTER = 30_000;

/** All conversations, the one with the latest words first. */
export const inbox: SocialView = async (place, _params, hub) => {
  const layer = socialLayer();
  const me = hub.session.userId;
  let items: readonly Conversation[] = [];
  let unsent: ReadonlyMap<string, Unsent> = new Map();
  /** Messages that the service is known to have, by the names that their devices gave them. */
  const arrived = new Set<Message["clientId"]>();
  let requests = 0;
  let typed = "";
  const looks = serialQueue();
  let next: Promise<void> | null = null;

  /** One after the other: what has changed since one began may be missing there. The next one serves all who ask for it. */
  function look(): Promise<void> {
    next ??= looks.add(() => {
      next = null;
      return read();
    });
    return next;
  }

  async function read(): Promise<void> {
    const [conversations, waiting] = await Promise.all([
      layer.listConversations({ folder: "inbox" }),
      layer.listConversations({ folder: "requests" }).catch(() => null),
    ]);
    items = conversations.items;
    requests = waiting?.items.length ?? 0;
    for (const { lastMessage } of items) if (lastMessage) arrived.add(lastMessage.clientId);
    await meetUnsent();
    void findArrived();
  }

  async function meetUnsent(): Promise<void> {
    unsent = await unsentTalks(me);
    draw();
  }

  /** Of a message that seems undelivered the answer alone may be lost, and others may have spoken since. */
  async function findArrived(): Promise<void> {
    const unclear = items.filter(({ id }) => undelivered(id));
    const pages = await Promise.all(unclear.map(({ id }) => layer.listMessages(id).catch(() => null)));
    for (const { clientId } of pages.flatMap((page) => page?.items ?? [])) arrived.add(clientId);
    if (unclear.length > 0) draw();
  }

  /** What the member has said last in a conversation and hasn't arrived there. */
  const undelivered = (id: string): UnsentMessage | undefined =>
    without(unsent.get(id) ?? NOTHING, arrived).messages.at(-1);

  const draw = () =>
    redraw(
      place,
      html`<section class="inbox">
        <header class="inbox-head">
          <h2>Conversations</h2>
          ${iconButton("notification_new_message", "New message", { action: "new-message" })}
          ${iconButton("plus_add", "Create a group", { action: "new-group" })}
        </header>
        <input type="search" name="search" placeholder="Search conversations" aria-label="Search conversations"
          enterkeyhint="search">
        ${requests > 0 && requestsEntry(requests)}
        <div class="inbox-list">${listed()}</div>
        <p class="social-note inbox-note">
          Messages with real REROZORA members. Separate from your roleplays and never shared with AI characters.
        </p>
      </section>`,
    );

  function listed(): Markup {
    const known = new Set(items.map(({ id }) => id));
    const left = typed ? [] : [...unsent.keys()].filter((id) => !known.has(id));
    return html`${left.map(leftRow)}${(items.length > 0 || left.length === 0) && conversations()}`;
  }

  function conversations(): Markup {
    if (items.length === 0) {
      const begin = button("New message", { look: "primary", action: "new-message" });
      return empty("Your inbox is empty", "Message someone you follow, or start a group.", begin);
    }
    const found = matching(items, typed);
    if (found.length === 0) return html`<div role="status">${empty(`No conversations match “${typed}”`)}</div>`;
    return html`${found.map((each) => conversationRow(each, me, undelivered(each.id)))}`;
  }

  // What others write meanwhile comes up by itself. Nobody has asked for it, so that a failure needn't be said.
  const lookAgain = () => document.hidden || void look().then(hub.updateBadges, () => {});
  // Before the first look: the member's last words may still be on their way.
  const stopHearing = hearOutboxes(() => {
    void meetUnsent();
    lookAgain();
  });
  await look().catch((failure) => {
    stopHearing();
    throw failure;
  });
  place.addEventListener("input", ({ target }) => {
    if (!(target instanceof HTMLInputElement)) return;
    typed = target.value;
    draw();
  });
  onPress(place, {
    "new-message": () => hub.nav.go("new-message"),
    "new-group": () => hub.nav.go("group-new"),
  });
  const life = new AbortController();
  if (layer.supports("setMuted") || layer.supports("hideConversation")) {
    listenForMenu(place, (id) => openMenu(items.find((each) => each.id === id)), life.signal, "data-conversation");
  }
  const looking = setInterval(lookAgain, LOOKS_AGAIN_AFTER);
  document.addEventListener("visibilitychange", lookAgain, { signal: life.signal });
  window.addEventListener("online", lookAgain, { signal: life.signal });
  return () => {
    life.abort();
    stopHearing();
    clearInterval(looking);
  };

  function openMenu(conversation: Conversation | undefined): void {
    if (!conversation) return;
    const { id, title, muted } = conversation;
    void menu(title, [
      layer.supports("setMuted") && {
        label: muted ? "Unmute" : "Mute",
        async run() {
          await layer.setMuted(id, !muted);
          toast(muted ? "Unmuted." : "Muted. You won’t be notified.");
          await hub.refresh();
        },
      },
      layer.supports("hideConversation") && {
        label: "Hide conversation",
        async run() {
          await layer.hideConversation(id);
          toast("Conversation hidden.");
          await hub.refresh();
        },
      },
    ]);
  }
};

const STATUS = { sending: "Sending", failed: "Not delivered" };

const requestsEntry = (count: number): Markup =>
  html`<button type="button" class="inbox-requests" data-key="requests" data-opens="${hubQuery("requests")}">
    ${icon("notification_message_preview")}
    <span><strong>Message requests</strong><small>${count} waiting for your reply</small></span>
    ${badgeMarkup(badgeCount(count))}
  </button>`;

/** Words for a conversation that the member can't open any more. */
const leftRow = (id: string): Markup =>
  html`<button type="button" class="inbox-row" data-key="left-${id}" data-opens="${hubQuery("thread", { id })}">
    ${avatar({})}
    <span class="inbox-title"><strong>No longer available</strong></span>
    <span class="inbox-preview" data-state="failed">What you had written wasn’t delivered</span>
  </button>`;

function conversationRow(conversation: Conversation, me: string, unsent?: UnsentMessage): Markup {
  const { id, kind, title, memberCount, muted, unreadCount, unreadExact, lastActivityAt } = conversation;
  const isUnread = unreadCount > 0;
  const badge = unreadExact === false ? "•" : badgeCount(unreadCount);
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
