import { scrollAnchor } from "../../../conversation/scroll-anchor";
import type { Markup } from "../../../kit/html";
import { redraw } from "../../../kit/redraw";

/** Where a member reads among the messages. */
export interface ReadingPlace {
  isAtEnd(): boolean;
  /** Whoever is at the end reads on with what is new, and everybody else keeps their line. */
  draw(rows: Markup): void;
  goToEnd(): void;
  /** From now on a phone's keyboard, which takes room from the messages, leaves the line where it was. */
  holdLine(): void;
}

/** Whoever reads within this many pixels of the end follows what comes. */
const AT_THE_END = 80;

/** `reached` hears when the last words come into sight: opened, scrolled to, or left free by a phone's keyboard. */
export function readingPlace(place: HTMLElement, reached: () => void, signal: AbortSignal): ReadingPlace {
  const anchor = scrollAnchor();
  const lastWords = new IntersectionObserver((changes) => changes.at(-1)?.isIntersecting && reached(), {
    root: place,
    // Nearly whole: where a pixel is a fraction, the last of it may never count.
    threshold: 0.9,
  });
  signal.addEventListener("abort", () => lastWords.disconnect());

  const isAtEnd = () => place.scrollTop + place.clientHeight > place.scrollHeight - AT_THE_END;

  /** What it answers leads back there once the messages are drawn anew. */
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

  /** So much may have been said since that whoever was away would miss where it begins, if they came to the end. */
  function endOf(known: readonly HTMLElement[]): number {
    // The last one may just have been discarded.
    const last = known.findLast(({ isConnected }) => isConnected);
    // Above a phone's keyboard there is room for little else than what is new.
    const seen = Math.min(AT_THE_END, place.clientHeight / 4);
    return last ? last.offsetTop + last.offsetHeight - place.offsetTop - seen : 0;
  }

  return {
    isAtEnd,
    draw(rows) {
      const hadFocus = place.contains(document.activeElement);
      const readOn = rememberPlace();
      redraw(place, rows);
      // Whoever has pressed a control that is gone now stays among the messages.
      if (hadFocus && !place.contains(document.activeElement)) place.focus({ preventScroll: true });
      readOn();
      anchor.scrolled();
      lastWords.disconnect();
      const end = [...place.querySelectorAll(".talk-meta, .talk-choices")].at(-1);
      if (end) lastWords.observe(end);
    },
    goToEnd() {
      place.scrollTop = place.scrollHeight;
      anchor.scrolled();
    },
    holdLine: () => anchor.follow(place),
  };
}
