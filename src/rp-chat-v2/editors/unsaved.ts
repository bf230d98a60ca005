import "./unsaved.css";
import { elementOf, html } from "../../kit/html";
import { sameJson } from "../../kit/json";
import { dialogOf } from "../app/app-dialog";
import type { FormValues, RpChatApp } from "../app/app-types";
import { fillForm, valuesOf } from "../app/form-values";
import { keepTyped, typedInto } from "../app/forms";

/**
 * Escape, Back or a tap beside it closes an editor at once. What was typed until then is there again when the same
 * editor opens next, until it is discarded or has done its work: then call what this answers with what was submitted. What
 * was typed on since stays.
 */
export function keepUnsaved(app: RpChatApp, editor: string): (sent: FormValues) => void {
  const form = dialogOf(app)?.querySelector<HTMLFormElement>("#dialog-form");
  const forget = () => {
    delete app.model.data.formDrafts[editor];
    app.model.persist();
  };
  if (!form) return forget;
  const keep = () => keepTyped(app, form, editor);
  form.addEventListener("input", keep);
  const unsaved = typedInto(app, editor);
  if (Object.keys(unsaved).length > 0) {
    fillForm(form, unsaved);
    if (!app.state.saving.has(editor)) tellUnsaved(form, forget);
  }
  return (sent) => {
    if (!sameJson(valuesOf(form), sent)) return;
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
