/** Whether the member has begun to do something on the page since: what comes late may push nothing away then. */
export function noticeUse(): () => boolean {
  let used = false;
  for (const event of ["pointerdown", "keydown", "wheel", "touchmove"]) {
    window.addEventListener(event, () => (used = true), { once: true, passive: true });
  }
  return () => used;
}
