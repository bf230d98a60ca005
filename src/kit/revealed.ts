/** Runs once the page is visible, or at once if it is already. Until then no element can take the focus. */
export function whenRevealed(run: () => void): void {
  const root = document.documentElement;
  const isHidden = () => root.classList.contains("sor-starting");
  if (!isHidden()) {
    run();
    return;
  }
  const observer = new MutationObserver(() => {
    if (isHidden()) return;
    observer.disconnect();
    run();
  });
  observer.observe(root, { attributeFilter: ["class"] });
}
