/**
 * A phone's keyboard and a growing composer take room from the foot of the transcript, and give it back. The line that
 * stood there stays there.
 */
export interface ScrollAnchor {
  /** Follows this element from now on, instead of the one before. */
  follow(transcript: HTMLElement): void;
  /** The transcript has been scrolled to where it belongs. */
  scrolled(): void;
}

export function scrollAnchor(): ScrollAnchor {
  let followed: HTMLElement | null = null;
  let seen = { top: 0, height: 0, isEnd: false };
  const scrolled = () => {
    if (!followed) return;
    const { scrollTop: top, clientHeight: height, scrollHeight } = followed;
    seen = { top, height, isEnd: top + height > scrollHeight - 2 };
  };
  const scrolledByMember = () => {
    // A scroll that comes with a new height is the browser's own.
    if (followed?.clientHeight === seen.height) scrolled();
  };
  const settle = () => {
    if (!followed) return;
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
      // The story's own face comes a moment later, and is wider.
      void document.fonts.ready.then(settle);
    },
    scrolled,
  };
}
