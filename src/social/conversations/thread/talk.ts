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
  /** The first page, which is on its way already. */
  newest: Promise<Page<Message>>;
  hub: HubContext;
  /** Whoever stands above it hears what is known of the conversation by now. */
  know(conversation: Conversation): void;
}

/**
 * The messages of a conversation and what the member writes in it. Settles once they can be read, with a function that
 * ends it all.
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

  /** Somebody who has come since writes under their own name. */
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

  /** Nobody has asked for it, so that a failure needn't be said. */
  async function lookAgain(): Promise<void> {
    try {
      await showNewest();
      const isEmpty = messagesIn(pages.now()).length === 0;
      if (conversation.state === "request_outgoing" || isEmpty) await readConversation();
    } catch (failure) {
      // Whoever was taken out of a group finds it empty, and then gone.
      if (normalizeError(failure).code === "NOT_FOUND" && !life.signal.aborted) await hub.refresh();
    }
  }

  function markRead(): void {
    const latest = pages.now().messages.at(-1);
    if (latest?.id === markedRead && !pages.isPutOff()) return;
    // The service may mark all that it has by now: so the page has to show that first.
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
    // Nobody wants to hear fifty messages of last week.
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
      // Perhaps only the answer was lost.
      void lookAgain();
    },
    arrived(message) {
      pages.add(message);
      // Whoever has begun to read further up meanwhile stays there.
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
  // Whoever comes back from further up may stop just before the last words.
  place.addEventListener("scroll", () => pages.isPutOff() && reader.isAtEnd() && lookAgain(), { passive: true });

  // What stands on the page goes with the screen, which may be seen until the next one is ready.
  const leave = () => life.abort();
  await showNewest(newest).catch((failure) => {
    leave();
    throw failure;
  });
  reader.holdLine();
  // With a keyboard at hand one writes at once; on a phone it would cover what one came to read.
  if (matchMedia("(pointer: fine)").matches) requestAnimationFrame(foot.focus);
  lookForNews(id, lookAgain, life.signal);
  const comeBack = () => {
    if (document.hidden) return;
    void lookAgain();
    // Names, and who takes part, may have changed meanwhile.
    readConversation().catch(() => {});
  };
  document.addEventListener("visibilitychange", comeBack, { signal: life.signal });
  return leave;
}
