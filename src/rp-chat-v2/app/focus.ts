/**
 * Remembers the element with the focus, and its caret, before a redraw that may replace it. The returned function
 * focuses the element that took its place, or else what `otherwise` finds.
 */
export function keepFocus(within: Element, otherwise: () => HTMLElement | null = () => null): () => void {
  const element = document.activeElement;
  if (!(element instanceof HTMLElement) || !within.contains(element)) return () => {};
  const selector = selectorOf(element);
  const caret = caretOf(element);
  return () => {
    if (element.isConnected && document.activeElement === element) return;
    const successor = element.isConnected ? element : selector && within.querySelector<HTMLElement>(selector);
    if (successor) successor.focus({ preventScroll: true });
    if (successor && document.activeElement === successor) setCaret(successor, caret);
    else otherwise()?.focus({ preventScroll: true });
  };
}

/** A selector that finds the same control after a redraw. */
function selectorOf(element: HTMLElement): string | null {
  if (element.id) return `#${CSS.escape(element.id)}`;
  for (const name of ["data-mid", "data-action", "data-route"]) {
    const value = element.getAttribute(name);
    if (value) return `[${name}="${CSS.escape(value)}"]`;
  }
  const name = element.getAttribute("name");
  return name && `[name="${CSS.escape(name)}"]`;
}

type Caret = [start: number, end: number] | null;
type TextField = HTMLInputElement | HTMLTextAreaElement;

const isTextField = (element: Element): element is TextField =>
  element instanceof HTMLTextAreaElement || element instanceof HTMLInputElement;

/** Number and date fields have a caret, but `selectionStart` is null there. */
const caretOf = (element: Element): Caret =>
  isTextField(element) && element.selectionStart !== null
    ? [element.selectionStart, element.selectionEnd ?? element.selectionStart]
    : null;

function setCaret(element: Element, caret: Caret): void {
  if (caret && isTextField(element) && element.selectionStart !== null) element.setSelectionRange(...caret);
}
