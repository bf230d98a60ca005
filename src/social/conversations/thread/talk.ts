import { type Composer, mountRpComposer } from "../../../conversation/members/composer";
import { mountRpChatSurface } from "../../../conversation/members/surface";
import { listenForMenu } from "../../../conversation/open-menu";
import { scrollAnchor } from "../../../conversation/scroll-anchor";
import { closestTo } from "../../../kit/closest-to";
import { draw, html } from "../../../kit/html";
import { redraw } from "../../../kit/redraw";
import { socialLayer } from "../../data";
import type { HubContext } from "../../hub/view";
import { button } from "../../kit/controls";
import { onPress } from "../../kit/press";
import type { Conversation, Message, Page } from "../../records";
import { unblockMember } from "../actions";
import { handleIn, otherIn } from "../words";
import { EMPTY, messagesIn, withNewest, withOlder, withSent } from "./log";
import { messageMenu } from "./message-menu";
import { outboxOf } from "./outbox";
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

const LOOKS_AGAIN_AFTER = 15_000;
/** Whoever reads within this many pixels of the end follows what comes. */
const AT_THE_END = 80;

/** The messages of a conversation and what the member writes in it. Answers once they can be read. */
export async function talk({ screen, conversation: first, newest, hub, know }: Talk): Promise<() => void> {
  const layer = socialLayer();
  const { id, kind, title } = first;
  const me = hub.session.profile;
  const { messagesHost: place, composerHost } = mountRpChatSurface({
    root: screen,
    mode: "real-user-messages",
    conversation: { id, kind, title },
  });
  const outbox = outboxOf(me.id, id);
  const anchor = scrollAnchor();
  const life = new AbortController();
  /** Own messages by what they were called on their way. */
  const names = new Map<string, string>();
  const strangers = new Set<string>();
  let conversation = first;
  let composer: Composer | undefined;
  let log = EMPTY;
  let asked = 0;
  let markedRead: string | undefined;

  function show({ atEnd = false } = {}): void {
    const follows = atEnd || place.scrollTop + place.clientHeight > place.scrollHeight - AT_THE_END;
    const seen = follows ? undefined : firstInView(place);
    const top = seen?.offsetTop ?? 0;
    const messages = messagesIn(log);
    const { messages: unsent } = outbox.now();
    redraw(place, logRows({ conversation, me, messages, unsent, hasEarlier: log.cursor !== null, names }));
    if (follows) place.scrollTop = place.scrollHeight;
    else if (seen) place.scrollTop = seen.isConnected ? place.scrollTop + seen.offsetTop - top : 0;
    anchor.scrolled();
  }

  async function refresh(page = layer.listMessages(id)): Promise<void> {
    asked += 1;
    const mine = asked;
    const answer = await page;
    if (life.signal.aborted) return;
    log = withNewest(log, mine, answer);
    if (log.page !== mine) return;
    outbox.compare(answer.items);
    show();
    markRead();
    await meetStrangers(answer.items);
  }

  function markRead(): void {
    const latest = messagesIn(log).at(-1)?.id;
    if (document.hidden || latest === markedRead) return;
    layer.markRead(id).then(
      () => {
        markedRead = latest;
      },
      () => {},
    );
  }

  /** Somebody who has come since writes under their own name. */
  async function meetStrangers(messages: readonly Message[]): Promise<void> {
    const present = conversation.participants.filter(({ state }) => state === "active");
    const known = new Set([...strangers, ...present.map(({ userId }) => userId)]);
    const unknown = messages.filter(({ senderId }) => !known.has(senderId));
    for (const { senderId } of unknown) strangers.add(senderId);
    if (unknown.length > 0) await readConversation();
  }

  async function readConversation(): Promise<void> {
    const now = await layer.getConversation(id);
    if (life.signal.aborted) return;
    const isChanged = now.state !== conversation.state || now.blocked !== conversation.blocked;
    conversation = now;
    know(now);
    if (isChanged) showComposer();
    show();
  }

  async function lookAgain(): Promise<void> {
    await refresh();
    if (conversation.state === "request_outgoing") await readConversation();
  }
  /** Nobody has asked for it, so that a failure needn't be said. */
  const lookQuietly = () => void lookAgain().catch(() => {});

  async function loadEarlier(): Promise<void> {
    const { cursor } = log;
    if (!cursor) return;
    const page = await layer.listMessages(id, { before: cursor });
    if (life.signal.aborted) return;
    log = withOlder(log, cursor, page);
    // Nobody wants to hear fifty messages of last week.
    place.ariaLive = "off";
    show();
    setTimeout(() => {
      place.ariaLive = "polite";
    }, 1000);
  }

  function showComposer(): void {
    composer?.dispose();
    composer = undefined;
    const handle = handleIn(conversation, me.id);
    if (conversation.blocked) {
      draw(
        composerHost,
        html`<p class="talk-waits">You blocked ${handle}. Unblock to send messages.${button("Unblock", { action: "unblock" })}</p>`,
      );
    } else if (conversation.state === "request_outgoing") {
      draw(
        composerHost,
        html`<p class="talk-waits" role="status">Waiting for ${handle} to accept your message request.</p>`,
      );
    } else {
      composerHost.replaceChildren();
      composer = mountRpComposer({
        root: composerHost,
        placeholder: `Message ${kind === "group" ? conversation.title : handle}…`,
        commands: false,
        draft: outbox.now().draft,
        onDraft(text, isTyped) {
          if (isTyped && layer.supports("setTyping")) layer.setTyping(id).catch(() => {});
          return outbox.keepDraft(text);
        },
        onSend(text) {
          outbox.send(text);
          show({ atEnd: true });
        },
      });
    }
  }

  function openMenu(messageId: string | undefined): void {
    const message = messagesIn(log).find((each) => each.id === messageId);
    if (!message || message.deletedAt) return;
    const author = conversation.participants.find(({ userId }) => userId === message.senderId)?.profile;
    messageMenu(message, message.senderId === me.id ? null : (author?.displayName ?? "Former member"), refresh);
  }

  const stopHearing = outbox.hear({
    changed() {
      show({ atEnd: true });
      // Perhaps only the answer was lost.
      lookQuietly();
    },
    arrived(clientId, messageId, message) {
      names.set(messageId, clientId);
      if (!message) return;
      log = withSent(log, message, asked);
      show({ atEnd: true });
      refresh().catch(() => {});
    },
  });
  place.dataset.kind = kind;
  showComposer();
  onPress(screen, {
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
      const other = otherIn(conversation, me.id);
      if (other) await unblockMember(other.profile);
      await hub.refresh();
    },
  });
  listenForMenu(place, openMenu, life.signal);
  place.addEventListener("click", (event) => {
    if (closestTo(event, "button") || getSelection()?.isCollapsed === false) return;
    openMenu(closestTo(event, "[data-mid]")?.dataset.mid);
  });
  place.addEventListener("keydown", (event) => {
    const { key, target } = event;
    if (!(target instanceof HTMLElement) || !target.matches(".bubble")) return;
    const bubbles = [...place.querySelectorAll<HTMLElement>(".bubble")];
    const next = STEPS[key]?.(bubbles.indexOf(target), bubbles.length - 1);
    if (next === undefined && key !== "Enter") return;
    // The press must not go on to whatever has the focus by then.
    event.preventDefault();
    if (next === undefined) openMenu(target.dataset.mid);
    else bubbles[next]?.focus();
  });

  // What stands on the page goes with the screen, which may be seen until the next one is ready.
  const leave = () => {
    life.abort();
    stopHearing();
  };
  try {
    await refresh(newest);
  } catch (failure) {
    leave();
    throw failure;
  }
  anchor.follow(place);
  // With a keyboard at hand one writes at once; on a phone it would cover what one came to read.
  if (matchMedia("(pointer: fine)").matches) requestAnimationFrame(() => composer?.focus());
  if (layer.supports("subscribe")) {
    layer.subscribe(id, lookQuietly).then(
      (stop) => (life.signal.aborted ? stop() : life.signal.addEventListener("abort", stop)),
      () => {},
    );
  }
  if (layer.mode() === "live") {
    const ticking = setInterval(() => document.hidden || lookQuietly(), LOOKS_AGAIN_AFTER);
    life.signal.addEventListener("abort", () => clearInterval(ticking));
  }
  window.addEventListener("online", lookQuietly, { signal: life.signal });
  document.addEventListener("visibilitychange", () => document.hidden || lookQuietly(), { signal: life.signal });
  return leave;
}

/** Tab reaches the newest message; these keys lead from one to another. */
const STEPS: Readonly<Record<string, (at: number, last: number) => number>> = {
  ArrowUp: (at) => at - 1,
  ArrowDown: (at) => at + 1,
  Home: () => 0,
  End: (_at, last) => last,
};

const firstInView = (place: HTMLElement): HTMLElement | undefined =>
  [...place.querySelectorAll<HTMLElement>(".talk-message")].find(
    ({ offsetTop, offsetHeight }) => offsetTop + offsetHeight > place.scrollTop + place.offsetTop,
  );
