import { draw, html } from "../../kit/html";

/** Says in the page's status line how a change ended. A fresh element each time, so that it shows again. */
export function tellStatus(text: string, state: "done" | "failed"): void {
  const status = document.querySelector("#app-settings-status");
  if (status) draw(status, html`<span data-state="${state}">${text}</span>`);
}
