import { sameJson } from "../../kit/json";
import { dialogOf } from "../app/app-dialog";
import type { FormValues, RpChatApp } from "../app/app-types";
import { valuesOf } from "../app/form-values";
import { discardFormDraft, restoreFormDraft, saveFormDraft } from "../app/forms";

/**
 * Escape, Back or a tap beside an editor closes it at once. This keeps what was typed until the same editor opens
 * again. Once the editor has done its work, call the returned function with the submitted values: it forgets the text,
 * unless the member has typed more since.
 */
export function keepDraft(app: RpChatApp, editor: string): (sent: FormValues) => void {
  const form = dialogOf(app)?.querySelector<HTMLFormElement>("#dialog-form");
  const forget = () => discardFormDraft(app, editor);
  if (!form) return forget;
  form.dataset.editor = editor;
  const keep = () => saveFormDraft(app, form, form.dataset.editor);
  form.addEventListener("input", keep);
  restoreFormDraft(app, form, editor);
  return (sent) => {
    if (!sameJson(valuesOf(form), sent)) return;
    form.removeEventListener("input", keep);
    forget();
  };
}
