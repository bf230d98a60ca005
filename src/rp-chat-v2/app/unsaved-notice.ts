import "./unsaved-notice.css";
import { listChanged } from "../../kit/choose-option";
import { elementOf, html } from "../../kit/html";

/** Tells the member in a form that their earlier unsaved changes are back. `forget` is called if they discard them. */
export function showUnsavedNotice(form: HTMLFormElement, forget: () => void): void {
  const notice = elementOf(
    html`<p class="unsaved-notice">
      Your unsaved changes are back. <button type="reset" class="btn text-link">Discard them</button>
    </p>`,
  );
  const heading = form.querySelector(":scope > .dialog-heading");
  if (heading) heading.after(notice);
  else form.prepend(notice);
  notice.querySelector("button")?.addEventListener("click", (event) => {
    event.preventDefault();
    form.reset();
    for (const select of form.querySelectorAll("select")) listChanged(select);
    notice.remove();
    forget();
    form.querySelector<HTMLElement>("input, textarea, select")?.focus();
  });
}

export const removeUnsavedNotice = (form: HTMLFormElement): void => form.querySelector(".unsaved-notice")?.remove();
