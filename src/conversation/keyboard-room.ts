/**
 * The height that a phone's keyboard leaves. Without it the keyboard covers the composer, or the browser pushes the
 * whole page up to show it. What it answers ends that, for a page on which something else follows.
 */
export function keyboardRoom(): () => void {
  const view = window.visualViewport;
  if (!view) return () => {};
  const { style } = document.documentElement;
  const measure = () => {
    // Zooming in shrinks the view as well, but the page must not follow.
    if (view.scale > 1.01) return;
    style.setProperty("--view-height", `${Math.round(view.height)}px`);
    // A page that fits its window was pushed up. A longer one stands where its member has scrolled to.
    const { scrollHeight, clientHeight } = document.documentElement;
    if (window.scrollY > 0 && scrollHeight <= clientHeight) window.scrollTo(0, 0);
    // A dialog has become as small as the room, and what stands further down in it may be out of sight.
    const field = document.activeElement?.closest("dialog :is(input, textarea)");
    if (field && field.getBoundingClientRect().top > view.height / 2) field.scrollIntoView({ block: "nearest" });
  };
  view.addEventListener("resize", measure);
  measure();
  return () => {
    view.removeEventListener("resize", measure);
    style.removeProperty("--view-height");
  };
}
