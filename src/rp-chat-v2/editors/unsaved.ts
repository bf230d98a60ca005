import "./unsaved.css";
import { elementOf, html } from "../../kit/html";
import { dialogOf } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { changesIn, fillForm } from "../app/forms";

/**
 * Escape, Back or a tap beside it closes an editor at once. What was typed until then is there again when the same
 * editor opens next, until it is discarded or has become part of the story: then call what this answers.
 */
export function keepUnsaved(app: RpChatApp, editor: string): () => void {
  const form = dialogOf(app)?.querySelector<HTMLFormElement>("#dialog-form");
  const forget = () => {
    delete app.model.data.formDrafts[editor];
    app.model.persist();
  };
  if (!form) return forget;
  const keep = () => {
    app.model.data.formDrafts[editor] = changesIn(form);
    app.model.persist();
  };
  form.addEventListener("input", keep);
  const unsaved = app.model.data.formDrafts[editor] ?? {};
  if (Object.keys(unsaved).length > 0) {
    fillForm(form, unsaved);
    tellUnsaved(form, forget);
  }
  return () => {
    form.removeEventListener("input", keep);
    forget();
  };
}

function tellUnsaved(form: HTMLFormElement, forget: () => void): void {
  const notice = elementOf(
    html`<p class="unsaved-notice">Your unsaved changes are back. <button type="reset" class="btn text-link">Discard them</button></p>`,
  );
  form.firstElementChild?.after(notice);
  form.addEventListener("reset", () => {
    forget();
    notice.remove();
    form.querySelector<HTMLElement>("input, textarea, select")?.focus();
  });
}
