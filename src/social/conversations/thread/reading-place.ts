import { scrollAnchor } from "../../../chat-ui/scroll-anchor";
import type { Markup } from "../../../kit/html";
import { redraw } from "../../../kit/redraw";

/** Keeps the member's place among the messages. */
export interface ReadingPlace {
  isAtEnd(): boolean;
  /**
   * Draws the messages. At the end of the conversation the view follows new ones; further up, the visible lines stay in
   * place.
   */
  draw(rows: Markup): void;
  goToEnd(): void;
  /** From now on the visible lines also stay in place when a phone's keyboard opens or closes. */
  holdLine(): void;
}

/** A member within this many pixels of the end counts as being at the end. */
const AT_THE_END = 80;

/** `reached` is called when the last message comes into view: on opening, by scrolling, or when the keyboard closes. */
export function readingPlace(place: HTMLElement, reached: () => void, signal: AbortSignal): ReadingPlace {
  const anchor = scrollAnchor();
  const endObserver = new IntersectionObserver((changes) => changes.at(-1)?.isIntersecting && reached(), {
    root: place,
    // Not 1: with fractional pixels an element may never count as completely visible.
    threshold: 0.9,
  });
  signal.addEventListener("abort", () => endObserver.disconnect());

  const isAtEnd = () => place.scrollTop + place.clientHeight > place.scrollHeight - AT_THE_END;

  /** Returns a function that restores the place after the messages have been drawn again. */
  function rememberPlace(): () => void {
    const known = [...place.querySelectorAll<HTMLElement>(".talk-message")];
    if (isAtEnd()) {
      return () => {
        place.scrollTop = known.length > 0 ? endOf(known) : place.scrollHeight;
      };
    }
    const line = known.find((each) => each.offsetTop + each.offsetHeight > place.scrollTop + place.offsetTop);
    const top = line?.offsetTop ?? 0;
    return () => {
      if (line) place.scrollTop = line.isConnected ? place.scrollTop + line.offsetTop - top : 0;
    };
  }

  /**
   * Where to scroll after new messages: to the last message known before. At the very end, a member would miss the
   * first of many new ones.
   */
  function endOf(known: readonly HTMLElement[]): number {
    // The last one may just have been discarded.
    const last = known.findLast(({ isConnected }) => isConnected);
    // Above a phone's keyboard there is little room, which the new messages need.
    const seen = Math.min(AT_THE_END, place.clientHeight / 4);
    return last ? last.offsetTop + last.offsetHeight - place.offsetTop - seen : 0;
  }

  return {
    isAtEnd,
    draw(rows) {
      const hadFocus = place.contains(document.activeElement);
      const restorePlace = rememberPlace();
      redraw(place, rows);
      // If the focused control is gone now, the focus stays among the messages.
      if (hadFocus && !place.contains(document.activeElement)) place.focus({ preventScroll: true });
      restorePlace();
      anchor.scrolled();
      endObserver.disconnect();
      const end = [...place.querySelectorAll(".talk-meta, .talk-choices")].at(-1);
      if (end) endObserver.observe(end);
    },
    goToEnd() {
      place.scrollTop = place.scrollHeight;
      anchor.scrolled();
    },
    holdLine: () => anchor.follow(place),
  };
}
