/**
 * When the keyboard reaches a control in a strip that scrolls sideways, this scrolls it fully into view. Browsers
 * don't, as long as a part of it is visible.
 */
export function scrollToFocused(): void {
  document.addEventListener("focusin", ({ target }) => {
    if (!(target instanceof HTMLElement) || !target.matches(":is(a, button):focus-visible")) return;
    const strip = target.parentElement;
    if (!strip || strip.scrollWidth <= strip.clientWidth || getComputedStyle(strip).overflowX !== "auto") return;
    target.scrollIntoView({ block: "nearest", inline: "nearest" });
  });
}
