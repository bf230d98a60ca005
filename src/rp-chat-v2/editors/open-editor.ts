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
  let name = draftKey;
  openAppDialog(app, title, body);
  const form = editorForm(app);
  if (!form) return;
  keepDraft(app, name);

  /** The editor's form on the page. It is another one if the editor was closed and opened again. */
  const shown = (): HTMLFormElement => {
    const open = editorForm(app);
    return open?.dataset.editor === name ? open : form;
  };

  const submit = async (sent: FormValues): Promise<void> => {
    const typed = changesIn(shown(), readFormDraft(app, name));
    const savedAs = name;
    model.saving.add(savedAs);
    try {
      await refreshBeforeSave(app);
      const before = currentBody();
      if (before && !(await confirmReplace(typed, formWith(before)))) return;
      const message = await save(typed.changes, sent);
      goOnFrom(sent);
      app.render();
      if (message) toast(app, message);
    } finally {
      model.saving.delete(savedAs);
      delete shown().dataset.saving;
    }
  };

  const goOnFrom = (sent: FormValues): void => {
    const [place, stands] = [shown(), currentBody()];
    const { formDrafts } = model.data;
    delete formDrafts[name];
    // The member may have opened the new record from its list in the meantime, and typed there: that draft is kept.
    if (stands && !formDrafts[draftKeyOnceSaved]) name = draftKeyOnceSaved;
    place.dataset.editor = name;
    removeUnsavedNotice(place);
    setSavedValues(place, stands ? valuesOf(formWith(stands)) : sent, sent);
    saveFormDraft(app, place, name);
    if (shown() !== place) restoreFormDraft(app, shown(), name);
    if (!place.isConnected) return;
    // Submitting again has to change the record that was just saved, even if the dialog was opened to add another one.
    if (isChanged(place)) state.dialog = submit;
    else closeDialog(app);
  };

  state.dialog = submit;
}

const editorForm = (app: RpChatApp) => dialogOf(app)?.querySelector<HTMLFormElement>("#dialog-form");

const formWith = (body: Markup): HTMLFormElement => elementOf<HTMLFormElement>(html`<form>${body}</form>`);
