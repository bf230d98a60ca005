import type { Composer } from "../../../conversation/members/composer";
import { mountRpChatSurface } from "../../../conversation/members/surface";
import { scrollAnchor } from "../../../conversation/scroll-anchor";
import { redraw } from "../../../kit/redraw";
import { normalizeError } from "../../contracts";
import { socialLayer } from "../../data";
import type { HubContext } from "../../hub/view";
import { onPress } from "../../kit/press";
import type { Conversation, Message, Page } from "../../records";
import { unblockMember } from "../actions";
import { answeringIn, isDeclined } from "../words";
import { drawFoot } from "./foot";
import { EMPTY, messagesIn, withChanged, withNewest, withOlder, withSent, wouldTake } from "./log";
import { messageMenu } from "./message-menu";
import { openOutbox } from "./outboxes";
import { pressMessage } from "./press-message";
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
const A_MOMENT = 1000;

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
  const outbox = await openOutbox(me.id, id);
  const anchor = scrollAnchor();
  const life = new AbortController();
  const strangers = new Set<string>();
  let conversation = first;
  let composer: Composer | undefined;
  let log = EMPTY;
  let asked = 0;
  let answeredAt = 0;
  let markedRead: string | undefined;
  let isPutOff = false;

  const isAtEnd = () => place.scrollTop + place.clientHeight > place.scrollHeight - AT_THE_END;

  /** Hears when the last words come into sight: opened, scrolled to, or left free by a phone's keyboard. */
  const lastWords = new IntersectionObserver((changes) => changes.at(-1)?.isIntersecting && markRead(), {
    root: place,
    // Nearly whole: where a pixel is a fraction, the last of it may never count.
    threshold: 0.9,
  });

  function markRead(): void {
    const latest = log.messages.at(-1);
    if (latest?.id === markedRead && !isPutOff) return;
    // The service may mark all that it has by now: so the page has to show that first.
    if (isPutOff || performance.now() - answeredAt > A_MOMENT) {
      lookQuietly();
      return;
    }
    markedRead = latest?.id;
    layer.markRead(id, latest?.createdAt).catch(() => {
      markedRead = undefined;
    });
  }

  function show({ atEnd = false } = {}): void {
    const follows = atEnd || isAtEnd();
    const seen = follows ? undefined : firstInView(place);
    const top = seen?.offsetTop ?? 0;
    const known = atEnd ? [] : [...place.querySelectorAll<HTMLElement>(".talk-message")];
    const messages = messagesIn(log);
    const { messages: unsent } = outbox.now();
    const hadFocus = place.contains(document.activeElement);
    redraw(place, logRows({ conversation, me, messages, unsent, hasEarlier: log.cursor !== null }));
    // Whoever has pressed a control that is gone now stays among the messages.
    if (hadFocus && !place.contains(document.activeElement)) place.focus({ preventScroll: true });
    if (follows) place.scrollTop = known.length > 0 ? readOnAfter(known) : place.scrollHeight;
    else if (seen) place.scrollTop = seen.isConnected ? place.scrollTop + seen.offsetTop - top : 0;
    anchor.scrolled();
    lastWords.disconnect();
    const end = [...place.querySelectorAll(".talk-meta, .talk-choices")].at(-1);
    if (end) lastWords.observe(end);
  }

  /** The end, unless so much was said since that whoever was away would miss where it begins. */
  const readOnAfter = (known: readonly HTMLElement[]) => {
    // The last one may just have been discarded.
    const last = known.findLast(({ isConnected }) => isConnected);
    // Above a phone's keyboard there is room for little else than what is new.
    const seen = Math.min(AT_THE_END, place.clientHeight / 4);
    return last ? last.offsetTop + last.offsetHeight - place.offsetTop - seen : 0;
  };

  async function refresh(page = layer.listMessages(id), { mayWait = false } = {}): Promise<void> {
    asked += 1;
    const mine = asked;
    const answer = await page;
    if (life.signal.aborted) return;
    if (mayWait && !isAtEnd() && wouldTake(log, answer)) {
      isPutOff = true;
      return;
    }
    log = withNewest(log, mine, answer);
    if (log.page !== mine) return;
    answeredAt = performance.now();
    outbox.compare(answer.items);
    show();
    meetStrangers(answer.items).catch(() => {});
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
    const isChanged =
      now.state !== conversation.state ||
      now.blocked !== conversation.blocked ||
      isDeclined(now, me.id) !== isDeclined(conversation, me.id);
    conversation = now;
    know(now);
    if (isChanged) showFoot();
    show();
  }

  async function lookAgain(): Promise<void> {
    await refresh(undefined, { mayWait: true });
    const isEmpty = messagesIn(log).length === 0;
    if (conversation.state === "request_outgoing" || isEmpty) await readConversation();
  }
  /** Nobody has asked for it, so that a failure needn't be said, and whoever reads further up keeps their lines. */
  function lookQuietly(): void {
    isPutOff = (log.hasOlder || log.cursor !== null) && !isAtEnd();
    if (isPutOff) return;
    lookAgain().catch((failure) => {
      // Whoever was taken out of a group finds it empty, and then gone.
      if (normalizeError(failure).code === "NOT_FOUND" && !life.signal.aborted) void hub.refresh();
    });
  }

  async function loadEarlier(): Promise<void> {
    const { cursor } = log;
    if (!cursor) return;
    const page = await layer.listMessages(id, { before: cursor });
    if (life.signal.aborted) return;
    // A refresh that is still on its way comes too late.
    asked += 1;
    log = withOlder(log, cursor, asked, page);
    outbox.compare(page.items);
    // Nobody wants to hear fifty messages of last week.
    place.ariaLive = "off";
    show();
    setTimeout(() => {
      place.ariaLive = "polite";
    }, 1000);
  }

  function showFoot(): void {
    composer?.dispose();
    composer = drawFoot(composerHost, conversation, me.id, outbox, () => show({ atEnd: true }));
  }

  function openMenu(messageId: string | undefined): void {
    const message = messagesIn(log).find((each) => each.id === messageId);
    if (!message || message.deletedAt) return;
    const author = conversation.participants.find(({ userId }) => userId === message.senderId)?.profile;
    const writer = message.senderId === me.id ? null : (author?.displayName ?? "Former member");
    messageMenu(message, writer, (now) => {
      log = withChanged(log, now);
      show();
      lookQuietly();
    });
  }

  const stopHearing = outbox.hear({
    failed() {
      show();
      // Perhaps only the answer was lost.
      lookQuietly();
    },
    arrived(message) {
      log = withSent(log, message, asked);
      // Whoever has begun to read further up meanwhile stays there.
      show();
      lookQuietly();
    },
  });
  place.dataset.kind = kind;
  showFoot();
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
  place.addEventListener("scroll", () => isPutOff && isAtEnd() && lookQuietly(), { passive: true });

  // What stands on the page goes with the screen, which may be seen until the next one is ready.
  const leave = () => {
    life.abort();
    lastWords.disconnect();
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
  const comeBack = () => {
    if (document.hidden) return;
    lookQuietly();
    // Names, and who takes part, may have changed meanwhile.
    readConversation().catch(() => {});
  };
  document.addEventListener("visibilitychange", comeBack, { signal: life.signal });
  return leave;
}

const firstInView = (place: HTMLElement): HTMLElement | undefined =>
  [...place.querySelectorAll<HTMLElement>(".talk-message")].find(
    ({ offsetTop, offsetHeight }) => offsetTop + offsetHeight > place.scrollTop + place.offsetTop,
  );
