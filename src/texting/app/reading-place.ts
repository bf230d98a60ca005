import { scrollAnchor } from "../../conversation/scroll-anchor";
import { keepWithEntry, keptWithEntry } from "../../kit/kept-view";
import { recordOf, textOf } from "../../kit/read";
import { nearBottom } from "../message-state";

/**
 * Where the member reads in a conversation. At its end the newest message stays in view; whoever reads further up stays
 * there, whatever comes and also after a reload, which phones do to pages in the background.
 *
 * Only the newest messages stand on the page, however many there are; earlier ones come as the member scrolls
 * up to them.
 */
export interface ReadingPlace {
  isEnd(): boolean;
  /** Those of the messages that are to be drawn. */
  of<Message>(messages: readonly Message[], keyOf: (message: Message) => string): Message[];
  /** Around each drawing: what stood there stays there. */
  hold(toEnd: boolean): void;
  settle(): void;
}

const AT_ONCE = 100;
const KEPT = "texting.place";

export function readingPlace(thread: string, draw: () => void): ReadingPlace {
  const anchor = scrollAnchor();
  const kept = recordOf(keptWithEntry(KEPT));
  let list: HTMLElement | null = null;
  let most = AT_ONCE;
  let hasEarlier = false;
  let isAtEnd = true;
  /** The first message in view, and how far below the list's upper edge it begins. */
  let held = { key: kept.thread === thread ? textOf(kept.message) : "", top: 0 };

  /** What the browser's history has of it. */
  let entered = held.key;

  const onPage = (): HTMLElement | null => {
    const found = document.querySelector<HTMLElement>(".tx-messages");
    return found?.dataset.key === thread ? found : null;
  };

  function firstInView(place: HTMLElement): typeof held {
    const edge = place.getBoundingClientRect().top;
    for (const message of place.querySelectorAll<HTMLElement>("article")) {
      const { top, bottom } = message.getBoundingClientRect();
      if (bottom > edge) return { key: message.dataset.key ?? "", top: top - edge };
    }
    return { key: "", top: 0 };
  }

  function scrolled(): void {
    if (!list?.isConnected) return;
    const message = nearBottom(list) ? "" : firstInView(list).key;
    if (message !== entered) keepWithEntry(KEPT, message ? { thread, message } : null);
    entered = message;
    if (!hasEarlier || list.scrollTop > list.clientHeight) return;
    most += AT_ONCE;
    draw();
  }

  return {
    isEnd() {
      const place = onPage();
      return place ? nearBottom(place) : !held.key;
    },
    of(messages, keyOf) {
      const at = held.key ? messages.findIndex((message) => keyOf(message) === held.key) : -1;
      if (at >= 0) most = Math.max(most, messages.length - at + AT_ONCE / 4);
      hasEarlier = messages.length > most;
      return messages.slice(-most);
    },
    hold(toEnd) {
      const place = onPage();
      if (place) held = firstInView(place);
      isAtEnd = toEnd || (place ? nearBottom(place) : !held.key);
      if (isAtEnd) held = { key: "", top: 0 };
    },
    settle() {
      const place = onPage();
      if (!place) return;
      if (place !== list) {
        list = place;
        anchor.follow(place);
        place.addEventListener("scroll", scrolled, { passive: true });
      }
      const message = [...place.querySelectorAll<HTMLElement>("article")].find(
        ({ dataset }) => dataset.key === held.key,
      );
      if (isAtEnd || !message) place.scrollTop = place.scrollHeight;
      else {
        const moved = message.getBoundingClientRect().top - place.getBoundingClientRect().top - held.top;
        if (Math.abs(moved) >= 1) place.scrollTop += moved;
      }
      anchor.scrolled();
    },
  };
}
