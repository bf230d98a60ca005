import { elementOf, html, type Markup } from "../../kit/html";
import { closeDialog, dialogOf, openAppDialog } from "../app/app-dialog";
import type { FormValues, RpChatApp } from "../app/app-types";
import { catchUp, mayReplace } from "../app/changed-elsewhere";
import { beginWith, isChanged, typedIn, valuesOf } from "../app/form-values";
import { bringBack, keepTyped, keptTyped } from "../app/forms";
import { toast } from "../app/toast";
import { noLongerUnsaved } from "../app/unsaved-notice";
import { keepUnsaved } from "./unsaved";

export interface Editor {
  title: string;
  /** The name under which unsaved changes are kept until this editor opens again. */
  unsaved: string;
  /** For something new: the name under which they are kept once it is part of the story. */
  editedAs?: string;
  body: Markup;
  /** The body filled from the story as it is now. Undefined if the story doesn't have the edited record. */
  now: () => Markup | undefined;
  /** Saves, and returns a sentence to show, if there is one. A failure is shown, too, and the typed text stays. */
  save: (changes: FormValues, values: FormValues) => Promise<string | undefined>;
}

/**
 * Opens a dialog that edits something in the story. If another device has changed the same, the member is asked before
 * it is replaced. The dialog closes once everything in it has been saved. If the member has typed more during the save,
 * it stays open.
 */
export function openEditor(app: RpChatApp, { title, unsaved, editedAs = unsaved, body, now, save }: Editor): void {
  const { model, state } = app;
  let name = unsaved;
  openAppDialog(app, title, body);
  const form = editorForm(app);
  if (!form) return;
  keepUnsaved(app, name);

  /** The editor's form on the page. It is another one if the editor was closed and opened again. */
  const shown = (): HTMLFormElement => {
    const open = editorForm(app);
    return open?.dataset.editor === name ? open : form;
  };

  const submit = async (sent: FormValues): Promise<void> => {
    const typed = typedIn(shown(), keptTyped(app, name));
    const savedAs = name;
    model.saving.add(savedAs);
    try {
      await catchUp(app);
      const before = now();
      if (before && !(await mayReplace(typed, formWith(before)))) return;
      const said = await save(typed.changes, sent);
      goOnFrom(sent);
      app.render();
      if (said) toast(app, said);
    } finally {
      model.saving.delete(savedAs);
      delete shown().dataset.saving;
    }
  };

  const goOnFrom = (sent: FormValues): void => {
    const [place, stands] = [shown(), now()];
    const { formDrafts } = model.data;
    delete formDrafts[name];
    // The member may have opened the new record from its list in the meantime, and typed there: that draft is kept.
    if (stands && !formDrafts[editedAs]) name = editedAs;
    place.dataset.editor = name;
    noLongerUnsaved(place);
    beginWith(place, stands ? valuesOf(formWith(stands)) : sent, sent);
    keepTyped(app, place, name);
    if (shown() !== place) bringBack(app, shown(), name);
    if (!place.isConnected) return;
    // Submitting again has to change the record that was just saved, even if the dialog was opened to add another one.
    if (isChanged(place)) state.dialog = submit;
    else closeDialog(app);
  };

  state.dialog = submit;
}

const editorForm = (app: RpChatApp) => dialogOf(app)?.querySelector<HTMLFormElement>("#dialog-form");

const formWith = (body: Markup): HTMLFormElement => elementOf<HTMLFormElement>(html`<form>${body}</form>`);
