/**
 * The room that a phone's keyboard leaves is `--view-height` in the style sheets. Most phones make the window smaller, and
 * all follows by itself. An iPhone lays the keyboard over the page, and pushes that up to show the field.
 */
export function keyboardRoom(): void {
  const view = window.visualViewport;
  const page = document.documentElement;
  view?.addEventListener("resize", () => {
    // Zooming in shrinks the view as well, but the page must not follow.
    if (view.scale > 1.01) return;
    const height = Math.round(view.height);
    if (height < page.clientHeight) page.style.setProperty("--view-height", `${height}px`);
    else page.style.removeProperty("--view-height");
    // What fits into the room needs no push. A longer page stands where its member has scrolled to.
    const fits = page.scrollHeight <= page.clientHeight || document.querySelector("dialog:modal");
    if (fits) window.scrollBy(0, -view.offsetTop);
    // A dialog has become as small as the room, and what stands further down in it may be out of sight.
    const field = document.activeElement?.closest("dialog :is(input, textarea)");
    if (field && field.getBoundingClientRect().top > height / 2) field.scrollIntoView({ block: "nearest" });
  });
}
