import { elementOf, html } from "./html";

/**
 * Copies a text to the clipboard, and returns whether that worked. Where a web view refuses access to the clipboard,
 * the text is copied from a hidden field. While a dialog is open, that field has to be inside it: pass an element of
 * the dialog as `beside`.
 */
export async function copyText(text: string, beside: HTMLElement = document.body): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    const focused = document.activeElement;
    const field = elementOf<HTMLTextAreaElement>(
      html`<textarea class="visually-hidden" readonly aria-hidden="true">${text}</textarea>`,
    );
    beside.append(field);
    field.select();
    try {
      return document.execCommand("copy");
    } finally {
      field.remove();
      if (focused instanceof HTMLElement) focused.focus();
    }
  }
}
