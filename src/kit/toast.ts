import "./toast.css";
import { attributes, elementOf, html } from "./html";

/** How long a message is shown, in milliseconds: long enough to be read. */
export const toastDuration = (text: string): number => Math.max(3600, 100 * text.length);

/** Returns a function that shows a short message in place of the last one. `marks` are the line's attributes. */
export function toastLine(marks: Record<string, string>): (text: string, tone?: "info" | "error") => void {
  let line: HTMLElement | null = null;
  let hiding: ReturnType<typeof setTimeout> | undefined;
  return (text, tone = "info") => {
    line ??= elementOf(html`<p class="toast-line" role="status" aria-live="polite" ${attributes(marks)}></p>`);
    // An open dialog covers everything outside it, and hides it from screen readers.
    const place = [...document.querySelectorAll("dialog:modal")].at(-1) ?? document.body;
    if (line.parentElement !== place) place.append(line);
    line.textContent = text;
    line.dataset.tone = tone;
    line.classList.add("shown");
    clearTimeout(hiding);
    hiding = setTimeout(() => line?.classList.remove("shown"), toastDuration(text));
  };
}
