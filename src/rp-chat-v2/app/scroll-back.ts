/**
 * Scrolls an element back to where it was left, as soon as enough of its content has been drawn. It gives up when the
 * member scrolls, taps or presses a key.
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
