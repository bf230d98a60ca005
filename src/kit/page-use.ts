/**
 * Returns a function that tells whether the member has used the page since this call. If so, content that loads late
 * must not move what they are looking at.
 */
export function noticeUse(): () => boolean {
  let used = false;
  for (const event of ["pointerdown", "keydown", "wheel", "touchmove"]) {
    window.addEventListener(event, () => (used = true), { once: true, passive: true });
  }
  return () => used;
}
