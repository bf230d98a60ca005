/** Keeps the transcript's last visible line at its foot while a phone's keyboard or the composer changes its height. */
export interface ScrollAnchor {
  /** Follows this element from now on, instead of the one before. */
  follow(transcript: HTMLElement): void;
  /** Call this after scrolling by code. With `toBeginning`, the beginning stays in place even if the end is visible. */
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
    // If the height has changed as well, the browser has scrolled, not the member. Safari also reports a scroll by code
    // late: if the font has loaded since, the end is somewhere else.
    if (followed && followed.clientHeight === seen.height && followed.scrollTop !== seen.top) scrolled();
  };
  const settle = () => {
    if (!followed?.isConnected) {
      document.fonts.removeEventListener("loadingdone", settle);
      return;
    }
    // The browser may have scrolled a transcript that was at its end, so only the position from before counts.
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
      // The story's font is wider and may load at any time. Some browsers resolve `document.fonts.ready` before that.
      document.fonts.addEventListener("loadingdone", settle);
    },
    scrolled,
  };
}
