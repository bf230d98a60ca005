import "./notice.css";
import { elementOf, html } from "../../kit/html";

const SHOWN_FOR = 3600;
let hiding: ReturnType<typeof setTimeout> | undefined;

/** Says something in passing; a later word takes the place of an earlier one. */
export function notice(text: string): void {
  let line = document.getElementById("messaging-notice");
  if (!line) {
    line = elementOf(html`<p id="messaging-notice" class="messaging-notice" role="status"></p>`);
    document.body.append(line);
  }
  const shown = line;
  shown.textContent = text;
  shown.classList.add("shown");
  clearTimeout(hiding);
  hiding = setTimeout(() => shown.classList.remove("shown"), SHOWN_FOR);
}
