import { elementOf, html, type Markup } from "../../kit/html";
import { closeDialog, dialogOf, openAppDialog } from "../app/app-dialog";
import type { FormValues, RpChatApp } from "../app/app-types";
import { confirmReplace, refreshBeforeSave } from "../app/form-conflicts";
import { changesIn, isChanged, setSavedValues, valuesOf } from "../app/form-values";
import { readFormDraft, restoreFormDraft, saveFormDraft } from "../app/forms";
import { toast } from "../app/toast";
import { removeUnsavedNotice } from "../app/unsaved-notice";
import { keepDraft } from "./keep-draft";

export interface Editor {
  title: string;
  /** The name under which unsaved changes are kept until this editor opens again. */
  draftKey: string;
  /** For something new: the name under which they are kept once it is part of the story. */
  draftKeyOnceSaved?: string;
  body: Markup;
  /** The body filled from the story as it is now. Undefined if the story doesn't have the edited record. */
  currentBody: () => Markup | undefined;
  /** Saves, and returns a sentence to show, if there is one. A failure is shown, too, and the typed text stays. */
  save: (changes: FormValues, values: FormValues) => Promise<string | undefined>;
}

/**
 * Opens a dialog that edits something in the story. If another device has changed the same, the member is asked before
 * it is replaced. The dialog closes once everything in it has been saved. If the member has typed more during the save,
 * it stays open.
 */
export function openEditor(
  app: RpChatApp,
  { title, draftKey, draftKeyOnceSaved = draftKey, body, currentBody, save }: Editor,
): void {
  const { model, state } = app;
  let key = draftKey;
  openAppDialog(app, title, body);
  const form = editorForm(app);
  if (!form) return;
  keepDraft(app, key);

  /** The editor's form on the page. It is another one if the editor was closed and opened again. */
  const shown = (): HTMLFormElement => {
    const open = editorForm(app);
    return open?.dataset.editor === key ? open : form;
  };

  const submit = async (sent: FormValues): Promise<void> => {
    const typed = changesIn(shown(), readFormDraft(app, key));
    const savingKey = key;
    model.saving.add(savingKey);
    try {
      await refreshBeforeSave(app);
      const before = currentBody();
      if (before && !(await confirmReplace(typed, formWith(before)))) return;
      const message = await save(typed.changes, sent);
      afterSave(sent);
      app.render();
      if (message) toast(app, message);
    } finally {
      model.saving.delete(savingKey);
      delete shown().dataset.saving;
    }
  };

  const afterSave = (sent: FormValues): void => {
    const [edited, saved] = [shown(), currentBody()];
    const { formDrafts } = model.data;
    delete formDrafts[key];
    // The member may have opened the new record from its list in the meantime, and typed there: that draft is kept.
    if (saved && !formDrafts[draftKeyOnceSaved]) key = draftKeyOnceSaved;
    edited.dataset.editor = key;
    removeUnsavedNotice(edited);
    setSavedValues(edited, saved ? valuesOf(formWith(saved)) : sent, sent);
    saveFormDraft(app, edited, key);
    if (shown() !== edited) restoreFormDraft(app, shown(), key);
    if (!edited.isConnected) return;
    // Submitting again has to change the record that was just saved, even if the dialog was opened to add another one.
    if (isChanged(edited)) state.dialog = submit;
    else closeDialog(app);
  };

  state.dialog = submit;
}

const editorForm = (app: RpChatApp) => dialogOf(app)?.querySelector<HTMLFormElement>("#dialog-form");

const formWith = (body: Markup): HTMLFormElement => elementOf<HTMLFormElement>(html`<form>${body}</form>`);
