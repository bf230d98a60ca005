/**
 * Scrolls a place to where it was left, as soon as what it holds is there. Whoever begins to scroll meanwhile decides.
 */
export function scrollBack(place: HTMLElement, top: number): void {
  place.scrollTop = top;
  const isThere = () => place.scrollTop >= top - 1;
  if (isThere()) return;
  const growing = new ResizeObserver(() => {
    place.scrollTop = top;
    if (isThere()) growing.disconnect();
  });
  for (const part of place.children) growing.observe(part);
  for (const act of ["wheel", "pointerdown", "keydown"]) {
    place.addEventListener(act, () => growing.disconnect(), { once: true, passive: true });
  }
}
