/**
 * A phone's keyboard and a growing composer take room from the foot of the transcript, and give it back. The line that
 * stood there stays there.
 */
export interface ScrollAnchor {
  /** Follows this element from now on, instead of the one before. */
  follow(transcript: HTMLElement): void;
  /**
   * The transcript has been scrolled to where it belongs: at its beginning it stays, however much of it can be seen.
   */
  scrolled(to?: { toBeginning: boolean }): void;
}

export function scrollAnchor(): ScrollAnchor {
  let followed: HTMLElement | null = null;
  let seen = { top: 0, height: 0, isEnd: false };
  let isAtBeginning = false;
  const scrolled = ({ toBeginning = isAtBeginning } = {}) => {
    if (!followed) return;
    const { scrollTop: top, clientHeight: height, scrollHeight } = followed;
    isAtBeginning = toBeginning && top === 0;
    seen = { top, height, isEnd: !isAtBeginning && top + height > scrollHeight - 2 };
  };
  const scrolledByMember = () => {
    // A scroll that comes with a new height is the browser's own. Safari also tells of the page's own scroll late: when
    // the typeface has come meanwhile, the end is elsewhere by then.
    if (followed && followed.clientHeight === seen.height && followed.scrollTop !== seen.top) scrolled();
  };
  const settle = () => {
    if (!followed?.isConnected) {
      document.fonts.removeEventListener("loadingdone", settle);
      return;
    }
    // The browser may have moved a transcript that was at its end, so only what was seen before counts.
    if (seen.isEnd) followed.scrollTop = followed.scrollHeight;
    else if (followed.clientHeight !== seen.height) {
      followed.scrollTop = seen.top + seen.height - followed.clientHeight;
    }
    scrolled();
  };
  const observer = new ResizeObserver(settle);
  return {
    follow(transcript) {
      observer.disconnect();
      followed = transcript;
      scrolled();
      observer.observe(transcript);
      transcript.addEventListener("scroll", scrolledByMember, { passive: true });
      // The story's own face is wider, and can come at any time. Some browsers call the faces ready before
      // they load it.
      document.fonts.addEventListener("loadingdone", settle);
    },
    scrolled,
  };
}
