/**
 * In a strip that scrolls sideways, browsers leave whatever the keyboard reaches half out of sight, as long as a part
 * of it can be seen.
 */
export function strips(): void {
  document.addEventListener("focusin", ({ target }) => {
    if (!(target instanceof HTMLElement) || !target.matches(":is(a, button):focus-visible")) return;
    const strip = target.parentElement;
    if (!strip || strip.scrollWidth <= strip.clientWidth || getComputedStyle(strip).overflowX !== "auto") return;
    target.scrollIntoView({ block: "nearest", inline: "nearest" });
  });
}
