import { scrollAnchor } from "../../chat-ui/scroll-anchor";
import { readFromHistory, storeInHistory } from "../../kit/kept-view";
import { recordOf, textOf } from "../../kit/read";
import { nearBottom } from "../message-state";

/**
 * Keeps the member's place in a conversation. At the end, the newest message stays in view. Further up, the visible
 * lines stay in place when messages arrive. They also do after a reload, which phones do to pages in the background.
 *
 * Only the newest messages are drawn. Earlier ones are added when the member scrolls up to them.
 */
export interface ReadingPlace {
  isEnd(): boolean;
  /** Returns the messages that have to be drawn. */
  messagesToDraw<Message>(messages: readonly Message[], keyOf: (message: Message) => string): Message[];
  /** `beforeDraw` before each drawing and `afterDraw` after it keep the visible lines in place. */
  beforeDraw(toEnd: boolean): void;
  afterDraw(): void;
}

const BATCH = 100;
const KEPT = "texting.place";

export function readingPlace(thread: string, draw: () => void): ReadingPlace {
  const anchor = scrollAnchor();
  const kept = recordOf(readFromHistory(KEPT));
  let list: HTMLElement | null = null;
  let limit = BATCH;
  let hasEarlier = false;
  let isAtEnd = true;
  /** The first visible message, and how far its top is below the top of the list. */
  let topMessage = { key: kept.thread === thread ? textOf(kept.message) : "", top: 0 };

  /** The message that is stored in the browser's history entry. */
  let storedMessage = topMessage.key;

  const findList = (): HTMLElement | null => {
    const found = document.querySelector<HTMLElement>(".tx-messages");
    return found?.dataset.key === thread ? found : null;
  };

  function firstInView(place: HTMLElement): typeof topMessage {
    const edge = place.getBoundingClientRect().top;
    for (const message of place.querySelectorAll<HTMLElement>("article")) {
      const { top, bottom } = message.getBoundingClientRect();
      if (bottom > edge) return { key: message.dataset.key ?? "", top: top - edge };
    }
    return { key: "", top: 0 };
  }

  function handleScroll(): void {
    if (!list?.isConnected) return;
    const message = nearBottom(list) ? "" : firstInView(list).key;
    if (message !== storedMessage) storeInHistory(KEPT, message ? { thread, message } : null);
    storedMessage = message;
    if (!hasEarlier || list.scrollTop > list.clientHeight) return;
    limit += BATCH;
    draw();
  }

  return {
    isEnd() {
      const place = findList();
      return place ? nearBottom(place) : !topMessage.key;
    },
    messagesToDraw(messages, keyOf) {
      const at = topMessage.key ? messages.findIndex((message) => keyOf(message) === topMessage.key) : -1;
      if (at >= 0) limit = Math.max(limit, messages.length - at + BATCH / 4);
      hasEarlier = messages.length > limit;
      return messages.slice(-limit);
    },
    beforeDraw(toEnd) {
      const place = findList();
      if (place) topMessage = firstInView(place);
      isAtEnd = toEnd || (place ? nearBottom(place) : !topMessage.key);
      if (isAtEnd) topMessage = { key: "", top: 0 };
    },
    afterDraw() {
      const place = findList();
      if (!place) return;
      if (place !== list) {
        list = place;
        anchor.follow(place);
        place.addEventListener("scroll", handleScroll, { passive: true });
      }
      const message = [...place.querySelectorAll<HTMLElement>("article")].find(
        ({ dataset }) => dataset.key === topMessage.key,
      );
      if (isAtEnd || !message) place.scrollTop = place.scrollHeight;
      else {
        const moved = message.getBoundingClientRect().top - place.getBoundingClientRect().top - topMessage.top;
        if (Math.abs(moved) >= 1) place.scrollTop += moved;
      }
      anchor.scrolled();
    },
  };
}
