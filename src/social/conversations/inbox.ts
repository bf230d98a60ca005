/*
 * Shows the member's conversations together with their unsent messages, and keeps both up to date.
 * The list, the number of requests and the search text live in the view's closure, and draw()
 * renders the whole screen from them. Reads go through a queue, triggered by outbox changes, a
 * timer, the page becoming visible and the connection returning. Searching filters what is already
 * loaded and sends no request. The returned function ends the timer and the listeners.
 */
import "./inbox.css";
import { listenForMenu } from "../../chat-ui/open-menu";
import { html, type Markup } from "../../kit/html";
import { redraw } from "../../kit/redraw";
import { serialQueue } from "../../kit/serial-queue";
import { socialLayer } from "../data";
import type { HubContext, SocialView } from "../hub/view";
import { button, empty, iconButton } from "../kit/controls";
import { onPress } from "../kit/press";
import { menu } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { Conversation } from "../records";
import { hideConversation } from "./actions";
import { searchConversations } from "./conversation-text";
import { closedConversationRow, conversationRow, requestsEntry } from "./inbox-rows";
import { inboxUnsent } from "./inbox-unsent";
import { onOutboxChange } from "./thread/outboxes";

/**
 * In milliseconds. A tick that comes while the page is hidden reads nothing.
 */
const RECHECK_INTERVAL = 30_000;

/** All conversations, the one with the latest message first. */
export const inbox: SocialView = async (place, _params, hub) => {
  const layer = socialLayer();
  const me = hub.session.userId;
  const undelivered = inboxUnsent(me);
  let items: readonly Conversation[] = [];
  let requests = 0;
  let typed = "";
  const reads = serialQueue();
  // The read that is queued but hasn't begun, or null if there is none.
  let next: Promise<void> | null = null;

  /**
   * Reads the list. A read that has already begun may miss the latest change, so each call waits for the next one. All
   * calls made in the meantime share it.
   */
  function reload(): Promise<void> {
    // Cleared when the read begins, not when it ends. If three calls come during a running read,
    // the first queues a new read and the other two get the same promise, so one more read follows
    // and not three.
    next ??= reads.add(() => {
      next = null;
      return read();
    });
    return next;
  }

  async function read(): Promise<void> {
    // The requests are an extra: if they can't be read, their count is 0 and the list still
    // appears. A failure of the inbox folder rejects the whole read.
    const [conversations, waiting] = await Promise.all([
      layer.listConversations({ folder: "inbox" }),
      layer.listConversations({ folder: "requests" }).catch(() => null),
    ]);
    items = conversations.items;
    requests = waiting?.items.length ?? 0;
    // Must come before the drawing, so that a message already shown as the last one in its
    // conversation isn't also drawn as undelivered.
    undelivered.noteArrived(items.map(({ lastMessage }) => lastMessage));
    await showUndelivered();
    // Not awaited, since it may fetch messages for several conversations. The list is already on
    // screen, and a second draw removes whatever turns out to have arrived.
    void undelivered.findArrived(items).then(draw);
  }

  // Reads the unsent text again before drawing, without asking the service for the list.
  const showUndelivered = () => undelivered.read().then(draw);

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
        <div class="inbox-list">${listRows()}</div>
        <p class="social-note inbox-note">
          Messages with real REROZORA members. Separate from your roleplays and never shared with AI characters.
        </p>
      </section>`,
    );

  // Conversations with unsent text that are missing from the list come first, so the text isn't
  // lost from sight. They have no title to match and are left out during a search. With no
  // conversations and two such rows, only those two appear; the notice about an empty inbox needs
  // both lists to be empty.
  function listRows(): Markup {
    const known = new Set(items.map(({ id }) => id));
    const left = typed ? [] : undelivered.ids().filter((id) => !known.has(id));
    return html`${left.map(closedConversationRow)}${(items.length > 0 || left.length === 0) && conversationRows()}`;
  }

  // Checks for an empty inbox before searching, so that a member without conversations is invited
  // to start one and isn't told that nothing matches.
  function conversationRows(): Markup {
    if (items.length === 0) {
      const begin = button("New message", { look: "primary", action: "new-message" });
      return empty("Your inbox is empty", "Message someone you follow, or start a group.", begin);
    }
    const found = searchConversations(items, typed);
    if (found.length === 0) return html`<div role="status">${empty(`No conversations match “${typed}”`)}</div>`;
    return html`${found.map((each) => conversationRow(each, me, undelivered.lastIn(each.id)))}`;
  }

  // Shows what others have written in the meantime. The member didn't ask for this, so a failure isn't reported.
  const reloadQuietly = () => document.hidden || void reload().then(hub.updateBadges, () => {});
  // Listens before the first read, since the member's last message may still be on its way.
  const stopListening = onOutboxChange(() => {
    // The local text is shown at once, and the slower read of the list follows.
    void showUndelivered();
    reloadQuietly();
  });
  // If the first read fails, no cleanup function is ever returned, so the subscription has to end
  // here. The error is thrown again for the caller to handle.
  await reload().catch((failure) => {
    stopListening();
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
  // One signal removes the listeners on the document and the window, which would otherwise outlive
  // this view.
  const lifetime = new AbortController();
  // The row menu has just these two entries, so without support for either it would be empty.
  if (layer.supports("setMuted") || layer.supports("hideConversation")) {
    const openMenu = (id: string | undefined) => {
      // Looked up when the menu opens, because every read replaces the items.
      const conversation = items.find((each) => each.id === id);
      if (conversation) rowMenu(conversation, hub);
    };
    listenForMenu(place, openMenu, lifetime.signal, "data-conversation");
  }
  const timer = setInterval(reloadQuietly, RECHECK_INTERVAL);
  document.addEventListener("visibilitychange", reloadQuietly, { signal: lifetime.signal });
  window.addEventListener("online", reloadQuietly, { signal: lifetime.signal });
  return () => {
    lifetime.abort();
    stopListening();
    clearInterval(timer);
  };
};

/**
 * Offers only what the data layer supports. The muted state is the one from when the menu was
 * opened: for a muted conversation the entry says "Unmute", sends false and reports "Unmuted."
 */
function rowMenu(conversation: Conversation, hub: HubContext): void {
  const layer = socialLayer();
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
        await hideConversation(conversation);
        await hub.refresh();
      },
    },
  ]);
}
