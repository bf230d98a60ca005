import { openDialog } from "../../kit/dialog";
import { html } from "../../kit/html";

/** Covers the page while its story is open in another tab. A button brings the story back to this one. */
export function showOpenInOtherTab(): void {
  const { element } = openDialog({
    label: "Open in another tab",
    body: html`
      <h2>Open in another tab</h2>
      <p>This story is open in another tab. You can continue it here instead.</p>
      <div class="app-dialog-actions"><button type="button" class="button" data-continue>Continue here</button></div>
    `,
    mayClose: () => false,
  });
  element.querySelector("[data-continue]")?.addEventListener("click", () => location.reload());
}
