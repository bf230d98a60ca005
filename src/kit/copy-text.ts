import { elementOf, html } from "./html";

/** Older web views refuse the clipboard, but not a selection; in an open dialog it has to lie `beside` its words. */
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
