import { elementOf, html } from "../../kit/html";

/** Shows in the page's status line how a change ended. Success fades after a moment, as the line covers the page. */
export function showStatus(text: string, state: "done" | "failed"): void {
  const status = document.querySelector("#app-settings-status");
  if (!status) return;
  const words = elementOf(html`<span data-state="${state}">${text}</span>`);
  status.replaceChildren(words);
  if (state === "done") setTimeout(() => words.classList.add("was-read"), 3500);
}
