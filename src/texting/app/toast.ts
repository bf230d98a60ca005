import { elementOf, html } from "../../kit/html";

/** Says something in passing, above whatever is shown. */
export function toast(text: string, kind: "" | "error" = ""): void {
  const note = elementOf(html`<p class="tx-toast ${kind}" role="status" data-testid="texting-toast"></p>`);
  document.body.append(note);
  // Read aloud only when it changes after it has come.
  setTimeout(() => {
    note.textContent = text;
    note.classList.add("shown");
  });
  setTimeout(() => note.classList.remove("shown"), 3200);
  setTimeout(() => note.remove(), 3500);
}
