import { mountRpChatSurface } from "../../../conversation/members/surface";
import { normalizeError } from "../../contracts";
import { socialLayer } from "../../data";
import type { HubContext } from "../../hub/view";
import { onPress } from "../../kit/press";
import type { Conversation, Message, Page } from "../../records";
import { unblockMember } from "../actions";
import { answeringIn } from "../words";
import { talkFoot } from "./foot";
import { messagesIn } from "./log";
import { lookForNews } from "./look-for-news";
import { messageMenu } from "./message-menu";
import { messagePages } from "./message-pages";
import { openOutbox } from "./outboxes";
import { pressMessage } from "./press-message";
import { readingPlace } from "./reading-place";
import { logRows } from "./rows";

interface Talk {
  screen: HTMLElement;
  conversation: Conversation;
  /** The newest page of messages, which has already been requested. */
  newest: Promise<Page<Message>>;
  hub: HubContext;
  /** Called when the conversation has been read again, so that the header can be updated. */
  know(conversation: Conversation): void;
}

/**
 * Shows the messages of a conversation and the composer. Resolves once the messages are visible, with a function that
 * ends the view.
 */
export async function talk({ screen, conversation: first, newest, hub, know }: Talk): Promise<() => void> {
  const layer = socialLayer();
  const { id, kind } = first;
  const me = hub.session.profile;
  const { messagesHost: place, composerHost } = mountRpChatSurface({ root: screen, mode: "real-user-messages" });
  place.dataset.kind = kind;
  const outbox = await openOutbox(me.id, id);
  const life = new AbortController();
  const reader = readingPlace(place, markRead, life.signal);
  const pages = messagePages((before) => layer.listMessages(id, { before }), reader.isAtEnd);
  const met = new Set(first.participants.filter(({ state }) => state === "active").map(({ userId }) => userId));
  const foot = talkFoot(composerHost, me.id, outbox, () => {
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
    if (!messages || life.signal.aborted) return;
    outbox.compare(messages);
    show();
    meetStrangers(messages).catch(() => {});
  }

  /** Reads the conversation again when a new member has written, so that their name is shown. */
  async function meetStrangers(messages: readonly Message[]): Promise<void> {
    const strangers = messages.map(({ senderId }) => senderId).filter((sender) => !met.has(sender));
    for (const stranger of strangers) met.add(stranger);
    if (strangers.length > 0) await readConversation();
  }

  async function readConversation(): Promise<void> {
    const now = await layer.getConversation(id);
    if (life.signal.aborted) return;
    conversation = now;
    know(now);
    foot.show(now);
    show();
  }

  /** The member didn't ask for this, so a failure isn't reported. */
  async function lookAgain(): Promise<void> {
    try {
      await showNewest();
      const isEmpty = messagesIn(pages.now()).length === 0;
      if (conversation.state === "request_outgoing" || isEmpty) await readConversation();
    } catch (failure) {
      // A member who was removed from the group gets no messages, and then "not found" for the conversation.
      if (normalizeError(failure).code === "NOT_FOUND" && !life.signal.aborted) await hub.refresh();
    }
  }

  function markRead(): void {
    const latest = pages.now().messages.at(-1);
    if (latest?.id === markedRead && !pages.isPutOff()) return;
    // The service may mark everything as read, so the screen has to show everything first.
    if (!pages.isUpToDate()) {
      void lookAgain();
      return;
    }
    markedRead = latest?.id;
    layer.markRead(id, latest?.createdAt).catch(() => {
      markedRead = undefined;
    });
  }

  async function loadEarlier(): Promise<void> {
    const earlier = await pages.earlier();
    if (life.signal.aborted) return;
    outbox.compare(earlier);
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
      void lookAgain();
    });
  }

  const stopHearing = outbox.hear({
    failed() {
      show();
      // The message may have arrived, and only the answer lost.
      void lookAgain();
    },
    arrived(message) {
      pages.add(message);
      // Doesn't scroll to the end: the member may have begun to read further up.
      show();
      void lookAgain();
    },
  });
  life.signal.addEventListener("abort", stopHearing);
  foot.show(first);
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
        const blocked = answeringIn(conversation, me.id);
        if (blocked) await unblockMember(blocked.profile);
        await hub.refresh();
      },
    },
    ["discard"],
  );
  pressMessage(place, openMenu, life.signal);
  // Loads what was put off as soon as the member is close to the end, since they may stop before the last message.
  place.addEventListener("scroll", () => pages.isPutOff() && reader.isAtEnd() && lookAgain(), { passive: true });

  // Removes no elements: the screen may stay visible until the next one is ready.
  const leave = () => life.abort();
  await showNewest(newest).catch((failure) => {
    leave();
    throw failure;
  });
  reader.holdLine();
  // With a mouse the member can type at once. On a phone the keyboard would cover the messages.
  if (matchMedia("(pointer: fine)").matches) requestAnimationFrame(foot.focus);
  lookForNews(id, lookAgain, life.signal);
  const comeBack = () => {
    if (document.hidden) return;
    void lookAgain();
    // Names and members may have changed in the meantime.
    readConversation().catch(() => {});
  };
  document.addEventListener("visibilitychange", comeBack, { signal: life.signal });
  return leave;
}
