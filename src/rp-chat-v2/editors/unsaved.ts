import "./unsaved.css";
import { elementOf, html, type Markup } from "../../kit/html";
import { dialogOf } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { catchUp, mayReplace } from "../app/changed-elsewhere";
import { fillForm, type Typed, typedIn } from "../app/form-values";
import { keepTyped, keptTyped, typedInto } from "../app/forms";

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
  const keep = () => keepTyped(app, form, editor);
  form.addEventListener("input", keep);
  const unsaved = typedInto(app, editor);
  if (Object.keys(unsaved).length > 0) {
    fillForm(form, unsaved);
    tellUnsaved(form, forget);
  }
  return () => {
    form.removeEventListener("input", keep);
    forget();
  };
}

/**
 * What is typed into the open editor, and is to be saved. Something else may have been saved there since: `now` is the
 * editor's body as it is by then, if what it edits is still there. Null when the member would rather go on writing.
 */
export async function typedSince(app: RpChatApp, editor: string, now: () => Markup | undefined): Promise<Typed | null> {
  const form = dialogOf(app)?.querySelector<HTMLFormElement>("#dialog-form");
  const kept = keptTyped(app, editor);
  const typed = form ? typedIn(form, kept) : kept;
  await catchUp(app);
  const body = now();
  return !body || (await mayReplace(typed, elementOf<HTMLFormElement>(html`<form>${body}</form>`))) ? typed : null;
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
