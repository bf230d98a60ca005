import { mountRpChatSurface } from "../../../chat-ui/members/surface";
import { normalizeError } from "../../contracts";
import { socialLayer } from "../../data";
import type { HubContext } from "../../hub/view";
import { onPress } from "../../kit/press";
import type { Conversation, Message, Page } from "../../records";
import { unblockMember } from "../actions";
import { otherOrOwnerIn } from "../conversation-text";
import { createComposerArea } from "./composer-area";
import { listenForMessageMenu } from "./listen-for-message-menu";
import { messagesIn } from "./message-log";
import { messageMenu } from "./message-menu";
import { messagePages } from "./message-pages";
import { openOutbox } from "./outboxes";
import { readingPlace } from "./reading-place";
import { logRows } from "./rows";
import { watchForMessages } from "./watch-for-messages";

interface MessagesView {
  screen: HTMLElement;
  conversation: Conversation;
  /** The newest page of messages, which has already been requested. */
  newest: Promise<Page<Message>>;
  hub: HubContext;
  /** Called when the conversation has been read again, so that the header can be updated. */
  conversationChanged(conversation: Conversation): void;
}

/**
 * Shows the messages of a conversation and the composer. Resolves once the messages are visible, with a function that
 * ends the view.
 */
export async function showMessages({
  screen,
  conversation: first,
  newest,
  hub,
  conversationChanged,
}: MessagesView): Promise<() => void> {
  const layer = socialLayer();
  const { id, kind } = first;
  const me = hub.session.profile;
  const { messagesHost: place, composerHost } = mountRpChatSurface({ root: screen, mode: "real-user-messages" });
  place.dataset.kind = kind;
  const outbox = await openOutbox(me.id, id);
  const lifetime = new AbortController();
  const reader = readingPlace(place, markRead, lifetime.signal);
  const pages = messagePages((before) => layer.listMessages(id, { before }), reader.isAtEnd);
  const knownSenders = new Set(
    first.participants.filter(({ state }) => state === "active").map(({ userId }) => userId),
  );
  const composerArea = createComposerArea(composerHost, me.id, outbox, () => {
    show();
    reader.goToEnd();
  });
  let conversation = first;
  let markedRead: string | undefined;

  function show(): void {
    const log = pages.now();
    const { messages: unsent } = outbox.now();
    reader.draw(logRows({ conversation, me, messages: messagesIn(log), unsent, hasEarlier: log.cursor !== null }));
  }

  async function showNewest(onItsWay?: Promise<Page<Message>>): Promise<void> {
    const messages = await pages.newest(onItsWay);
    if (!messages || lifetime.signal.aborted) return;
    outbox.removeArrived(messages);
    show();
    loadNewSenders(messages).catch(() => {});
  }

  /** Reads the conversation again when a new member has written, so that their name is shown. */
  async function loadNewSenders(messages: readonly Message[]): Promise<void> {
    const newSenders = messages.map(({ senderId }) => senderId).filter((sender) => !knownSenders.has(sender));
    for (const sender of newSenders) knownSenders.add(sender);
    if (newSenders.length > 0) await readConversation();
  }

  async function readConversation(): Promise<void> {
    const now = await layer.getConversation(id);
    if (lifetime.signal.aborted) return;
    conversation = now;
    conversationChanged(now);
    composerArea.show(now);
    show();
  }

  /** The member didn't ask for this, so a failure isn't reported. */
  async function reload(): Promise<void> {
    try {
      await showNewest();
      const isEmpty = messagesIn(pages.now()).length === 0;
      if (conversation.state === "request_outgoing" || isEmpty) await readConversation();
    } catch (failure) {
      // A member who was removed from the group gets no messages, and then "not found" for the conversation.
      if (normalizeError(failure).code === "NOT_FOUND" && !lifetime.signal.aborted) await hub.refresh();
    }
  }

  function markRead(): void {
    const latest = pages.now().messages.at(-1);
    if (latest?.id === markedRead && !pages.isPutOff()) return;
    // The service may mark everything as read, so the screen has to show everything first.
    if (!pages.isUpToDate()) {
      void reload();
      return;
    }
    markedRead = latest?.id;
    layer.markRead(id, latest?.createdAt).catch(() => {
      markedRead = undefined;
    });
  }

  async function loadEarlier(): Promise<void> {
    const earlier = await pages.earlier();
    if (lifetime.signal.aborted) return;
    outbox.removeArrived(earlier);
    // Otherwise a screen reader would read out the whole page of old messages.
    place.ariaLive = "off";
    show();
    setTimeout(() => {
      place.ariaLive = "polite";
    }, 1000);
  }

  function openMenu(messageId: string | undefined): void {
    const message = messagesIn(pages.now()).find((each) => each.id === messageId);
    if (!message || message.deletedAt) return;
    const author = conversation.participants.find(({ userId }) => userId === message.senderId)?.profile;
    const writer = message.senderId === me.id ? null : (author?.displayName ?? "Former member");
    messageMenu(message, writer, (now) => {
      pages.change(now);
      show();
      void reload();
    });
  }

  const stopListening = outbox.setListener({
    failed() {
      show();
      // The message may have arrived, and only the answer lost.
      void reload();
    },
    arrived(message) {
      pages.add(message);
      // Doesn't scroll to the end: the member may have begun to read further up.
      show();
      void reload();
    },
  });
  lifetime.signal.addEventListener("abort", stopListening);
  composerArea.show(first);
  onPress(
    screen,
    {
      earlier: loadEarlier,
      retry({ dataset }) {
        outbox.retry(dataset.value ?? "");
        show();
      },
      discard({ dataset }) {
        outbox.discard(dataset.value ?? "");
        show();
      },
      unblock: async () => {
        const blocked = otherOrOwnerIn(conversation, me.id);
        if (blocked) await unblockMember(blocked.profile);
        await hub.refresh();
      },
    },
    ["discard"],
  );
  listenForMessageMenu(place, openMenu, lifetime.signal);
  // Loads what was put off as soon as the member is close to the end, since they may stop before the last message.
  place.addEventListener("scroll", () => pages.isPutOff() && reader.isAtEnd() && reload(), { passive: true });

  // Removes no elements: the screen may stay visible until the next one is ready.
  const leave = () => lifetime.abort();
  await showNewest(newest).catch((failure) => {
    leave();
    throw failure;
  });
  reader.holdLine();
  // With a mouse the member can type at once. On a phone the keyboard would cover the messages.
  if (matchMedia("(pointer: fine)").matches) requestAnimationFrame(composerArea.focus);
  watchForMessages(id, reload, lifetime.signal);
  const comeBack = () => {
    if (document.hidden) return;
    void reload();
    // Names and members may have changed in the meantime.
    readConversation().catch(() => {});
  };
  document.addEventListener("visibilitychange", comeBack, { signal: lifetime.signal });
  return leave;
}
