/**
 * The room that a phone's keyboard leaves is `--view-height` in the style sheets. Most phones make the window smaller, and
 * that follows by itself. An iPhone lays the keyboard over the page, and pushes that up to show the field.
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
    // A long page stands where its member has scrolled to, or the browser for them.
    if (page.scrollHeight > page.clientHeight && !document.querySelector("dialog:modal")) return;
    // What has become as small as the room needs no push. Its field may have gone out of sight by that.
    window.scrollBy(0, -view.offsetTop);
    const field = document.activeElement?.closest("input, textarea");
    if (field && field.getBoundingClientRect().top > height / 2) field.scrollIntoView({ block: "nearest" });
  });
}
