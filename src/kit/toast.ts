import "./toast.css";
import { attributes, elementOf, html } from "./html";

/** As long as it takes to read it. */
export const shownFor = (text: string): number => Math.max(3600, 100 * text.length);

/** Says something in passing; a later word takes the place of an earlier one. The line carries these marks. */
export function toastLine(marks: Record<string, string>): (text: string, tone?: "info" | "error") => void {
  let line: HTMLElement | null = null;
  let hiding: ReturnType<typeof setTimeout> | undefined;
  return (text, tone = "info") => {
    line ??= elementOf(html`<p class="toast-line" role="status" aria-live="polite" ${attributes(marks)}></p>`);
    // An open dialog lies over all the rest, and silences it.
    const place = [...document.querySelectorAll("dialog:modal")].at(-1) ?? document.body;
    if (line.parentElement !== place) place.append(line);
    line.textContent = text;
    line.dataset.tone = tone;
    line.classList.add("shown");
    clearTimeout(hiding);
    hiding = setTimeout(() => line?.classList.remove("shown"), shownFor(text));
  };
}
