/**
 * Leads the focus back to the control that has it now, once a dialog has closed. The card with that control may have
 * been drawn anew by then, or have gone with its record.
 */
export function wayBack(element: HTMLElement): () => void {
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
