import { closestTo } from "../../kit/closest-to";

export type EntryField = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** Calls `act` for presses on controls that name an action in `attribute`, or on anything inside them. */
export function onAction(
  root: HTMLElement,
  signal: AbortSignal,
  attribute: string,
  act: (action: string, control: HTMLElement) => void,
): void {
  root.addEventListener(
    "click",
    (event) => {
      const control = closestTo(event, `[${attribute}]`);
      if (control && root.contains(control)) act(control.getAttribute(attribute) ?? "", control);
    },
    { signal },
  );
}

/** Calls `entered` for every key press and choice in a form's fields. */
export function onEntry(root: HTMLElement, signal: AbortSignal, entered: (field: EntryField) => void): void {
  const typed = ({ target }: Event) => {
    const isText =
      target instanceof HTMLTextAreaElement || (target instanceof HTMLInputElement && target.type !== "file");
    if (isText) entered(target);
  };
  const chosen = ({ target }: Event) => {
    if (target instanceof HTMLSelectElement) entered(target);
  };
  root.addEventListener("input", typed, { signal });
  root.addEventListener("change", chosen, { signal });
}

/** Shows or clears the sentence below a field, and tells assistive technology whether the field is at fault. */
export function showFault(field: HTMLElement, line: HTMLElement, text: string): void {
  line.textContent = text;
  line.hidden = text === "";
  field.setAttribute("aria-invalid", String(text !== ""));
}
