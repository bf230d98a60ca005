import { sameJson } from "../../kit/json";
import { dialogOf } from "../app/app-dialog";
import type { FormValues, RpChatApp } from "../app/app-types";
import { valuesOf } from "../app/form-values";
import { bringBack, forgetTyped, keepTyped } from "../app/forms";

/**
 * Escape, Back or a tap beside it closes an editor at once. What was typed until then is there again when the same
 * editor opens next, until it is discarded or has done its work: then call what this answers with what was submitted.
 * What was typed on since stays.
 */
export function keepUnsaved(app: RpChatApp, editor: string): (sent: FormValues) => void {
  const form = dialogOf(app)?.querySelector<HTMLFormElement>("#dialog-form");
  const forget = () => forgetTyped(app, editor);
  if (!form) return forget;
  form.dataset.editor = editor;
  const keep = () => keepTyped(app, form, form.dataset.editor);
  form.addEventListener("input", keep);
  bringBack(app, form, editor);
  return (sent) => {
    if (!sameJson(valuesOf(form), sent)) return;
    form.removeEventListener("input", keep);
    forget();
  };
}
