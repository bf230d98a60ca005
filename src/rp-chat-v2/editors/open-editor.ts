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
  /** Under which name unsaved words wait for this editor to open again. */
  unsaved: string;
  /** For something new: under which name they wait once it is part of the story. */
  editedAs?: string;
  body: Markup;
  /** The body as the story fills it by now, if what it edits is there. */
  now: () => Markup | undefined;
  /** Returns the sentence to show, if there is one. A failure is shown too, and leaves everything as it was typed. */
  save: (changes: FormValues, values: FormValues) => Promise<string | undefined>;
}

/**
 * A dialog that edits something of the story. Before it is saved, its member sees what was saved there elsewhere. It
 * closes once all that it says is part of the story: whoever has typed on meanwhile goes on in it.
 */
export function openEditor(app: RpChatApp, { title, unsaved, editedAs = unsaved, body, now, save }: Editor): void {
  const { model, state } = app;
  let name = unsaved;
  openAppDialog(app, title, body);
  const form = editorForm(app);
  if (!form) return;
  keepUnsaved(app, name);

  /** The editor may have been closed meanwhile, and opened again. */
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
    // Whoever has opened it from the list meanwhile may have words of their own there.
    if (stands && !formDrafts[editedAs]) name = editedAs;
    place.dataset.editor = name;
    noLongerUnsaved(place);
    beginWith(place, stands ? valuesOf(formWith(stands)) : sent, sent);
    keepTyped(app, place, name);
    if (shown() !== place) bringBack(app, shown(), name);
    if (!place.isConnected) return;
    // What is typed on belongs to what was saved, also where a new editor was opened for it.
    if (isChanged(place)) state.dialog = submit;
    else closeDialog(app);
  };

  state.dialog = submit;
}

const editorForm = (app: RpChatApp) => dialogOf(app)?.querySelector<HTMLFormElement>("#dialog-form");

const formWith = (body: Markup): HTMLFormElement => elementOf<HTMLFormElement>(html`<form>${body}</form>`);
