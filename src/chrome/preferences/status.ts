import { elementOf, html } from "../../kit/html";

/** Says in the page's status line how a change ended. Good news soon leaves the sight of the page below it. */
export function tellStatus(text: string, state: "done" | "failed"): void {
  const status = document.querySelector("#app-settings-status");
  if (!status) return;
  const words = elementOf(html`<span data-state="${state}">${text}</span>`);
  status.replaceChildren(words);
  if (state === "done") setTimeout(() => words.classList.add("was-read"), 3500);
}
