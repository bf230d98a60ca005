/**
 * Remembers the control that opens a dialog. The returned function gives it the focus again after the dialog has
 * closed, even if it has been redrawn. If it is no longer there, the list gets the focus.
 */
export function rememberFocus(element: HTMLElement): () => void {
  const opener = selectorOf(document.activeElement);
  return () => {
    if (element.contains(document.activeElement)) return;
    const successor = opener && element.querySelector<HTMLElement>(opener);
    const place = successor || element.querySelector<HTMLElement>(".module-summary");
    if (!successor) place?.setAttribute("tabindex", "-1");
    place?.focus({ preventScroll: true });
  };
}

const selectorOf = (control: Element | null): string =>
  Object.entries(control instanceof HTMLElement ? control.dataset : {})
    .map(
      ([name, value]) =>
        `[data-${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}="${CSS.escape(value ?? "")}"]`,
    )
    .join("");
