import "./toast.css";
import { elementOf, html } from "../../kit/html";

const SHOWN_FOR = 3400;

let line: HTMLElement | null = null;
let hiding: ReturnType<typeof setTimeout> | undefined;

/** Says something in passing; a later word takes the place of an earlier one. */
export function toast(text: string, tone: "info" | "error" = "info"): void {
  line ??= elementOf(html`<p class="social-toast" role="status" aria-live="polite" data-testid="social-toast"></p>`);
  // An open dialog lies over all the rest, and silences it.
  const place = [...document.querySelectorAll("dialog:modal")].at(-1) ?? document.body;
  if (line.parentElement !== place) place.append(line);
  line.textContent = text;
  line.dataset.tone = tone;
  line.classList.add("shown");
  clearTimeout(hiding);
  hiding = setTimeout(() => line?.classList.remove("shown"), SHOWN_FOR);
}
