import { contentOf } from "../../kit/html";
import { newId } from "../../kit/ids";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { reasonOf } from "../../kit/reason";
import type { FormValues, RpChatApp } from "./app-types";
import { updateSend } from "./composer";
import { keepFocus } from "./focus";
import { confirmReplace, mergeLists, refreshBeforeSave } from "./form-conflicts";
import { changesIn, type FormChanges, fillForm, isChanged, setSavedValues, valuesOf } from "./form-values";
import { toast } from "./toast";
import type { RoutesAfterSave } from "./tool";
import { removeUnsavedNotice, showUnsavedNotice } from "./unsaved-notice";

/**
 * Runs one submission of a form at a time. Its button isn't disabled, so that it keeps the focus. A failure is shown as
 * a toast, and everything stays as it was typed.
 */
export async function submitOnce(app: RpChatApp, form: HTMLFormElement, work: () => Promise<void>): Promise<void> {
  if (form.dataset.saving === "true") return;
  form.dataset.saving = "true";
  try {
    await work();
  } catch (failure) {
    toast(app, reasonOf(failure, "This could not be saved. Please try again."));
  } finally {
    delete form.dataset.saving;
    updateSend(app);
  }
}

/** Writes a tool's form into the story and saves it. If that is refused, the text stays in the form. */
export async function saveToolForm(app: RpChatApp, form: HTMLFormElement): Promise<void> {
  const { saving } = app.model;
  saving.add(form.id);
  try {
    await saveFormChanges(app, form);
  } finally {
    saving.delete(form.id);
    delete currentForm(app, form).dataset.saving;
  }
}

async function saveFormChanges(app: RpChatApp, form: HTMLFormElement): Promise<void> {
  const { model, tools } = app;
  const found = tools.form(form.id);
  if (!found) return;
  const { route } = app.state;
  const [sent, typed] = [valuesOf(form), changesIn(form, readFormDraft(app, form.id))];
  await refreshBeforeSave(app);
  // A new entry isn't part of the story yet, so there is nothing to compare it with.
  const isNew = form.id.endsWith("/");
  const now = isNew ? null : formFromStory(app, route, form.id);
  const { changes } = now ? mergeLists(now, typed) : typed;
  if (now && !(await confirmReplace({ ...typed, changes }, now))) return;
  const values = { ...(now ? valuesOf(now) : sent), ...changes };
  const id = isNew ? newId() : found.rest;
  let routes: RoutesAfterSave | undefined;
  let outcome: "saved" | "later";
  try {
    outcome = await model.change(() => {
      routes = found.write(app, values, changes, id);
    });
  } catch (refusal) {
    // The member may have typed more while the form was being saved.
    fillForm(form, { ...typed.changes, ...draftChanges(app, form.id) });
    throw refusal;
  }
  // From now on, changes are counted from what was saved. What the member has typed since then becomes a new draft.
  delete model.data.formDrafts[form.id];
  const name = isNew ? form.id + id : form.id;
  const savedForm = formFromStory(app, routes?.editRoute ?? route, name);
  const shown = currentForm(app, form);
  for (const each of new Set([form, shown])) setSavedValues(each, savedForm ? valuesOf(savedForm) : values, sent);
  if (!isChanged(form)) markFieldsSaved(form);
  saveFormDraft(app, shown, name);
  // A member who has left the form in the meantime isn't moved to another screen.
  if (routes && shown.isConnected) navigateKeepingFocus(app, isChanged(shown) ? routes.editRoute : routes.viewRoute);
  toast(app, model.texts[outcome]);
}

/** Goes to the route, and puts the focus back into the field in which the member was typing. */
function navigateKeepingFocus(app: RpChatApp, route: string): void {
  if (route === app.state.route) return;
  const backToField = keepFocus(app.root);
  app.navigate(route);
  backToField();
}

/** The form's element on the page. It is another one if the member has left the form and come back. */
const currentForm = ({ root }: RpChatApp, form: HTMLFormElement): HTMLFormElement =>
  root.querySelector<HTMLFormElement>(`form#${CSS.escape(form.id)}`) ?? form;

/** The form as its screen would draw it from the story as it is now, whichever screen is open. */
function formFromStory(app: RpChatApp, route: string, id: string): HTMLFormElement | null {
  const found = app.tools.at(route);
  const screen = found?.tool.screen;
  if (typeof screen !== "function") return null;
  return contentOf(screen(app, found?.rest ?? "")).querySelector<HTMLFormElement>(`form#${CSS.escape(id)}`);
}

type Model = Pick<RpChatApp, "model">;

/** Keeps the unsaved changes of a tool's form as a draft under the form's id, or under the given one. */
export function saveFormDraft(app: Model, form: HTMLFormElement, id = form.id): void {
  const { changes, original } = changesIn(form, readFormDraft(app, id));
  const { formDrafts } = app.model.data;
  if (Object.keys(changes).length > 0) {
    const before = Object.entries(original).map(([name, value]) => [ORIGINAL_PREFIX + name, value]);
    formDrafts[id] = { ...changes, ...Object.fromEntries(before) };
  } else {
    delete formDrafts[id];
    removeUnsavedNotice(form);
  }
  app.model.persist();
}

export function discardFormDraft({ model, render }: Pick<RpChatApp, "model" | "render">, id: string): void {
  delete model.data.formDrafts[id];
  model.persist();
  render();
}

/** Marks the names under which a draft keeps what its fields held before the member typed. */
const ORIGINAL_PREFIX = "began ";

export function readFormDraft({ model }: Model, id: string): FormChanges {
  const kept = Object.entries(model.data.formDrafts[id] ?? {});
  const isOriginal = ([name]: [string, string]) => name.startsWith(ORIGINAL_PREFIX);
  return {
    changes: Object.fromEntries(kept.filter((each) => !isOriginal(each))),
    original: Object.fromEntries(
      kept.filter(isOriginal).map(([name, value]) => [name.slice(ORIGINAL_PREFIX.length), value]),
    ),
  };
}

/** The unsaved changes of a form. */
export const draftChanges = (app: Model, formId: string): FormValues => readFormDraft(app, formId).changes;

/**
 * Puts unsaved changes back into the forms on the page. An answer that takes several fields is put back whole, even if
 * the story has changed some of them.
 */
export function restoreFormDrafts(app: RpChatApp): void {
  for (const form of app.root.querySelectorAll<HTMLFormElement>(".tool-shell form[id]")) {
    if (!form.closest("[data-module]")) restoreFormDraft(app, form);
  }
}

/** Puts unsaved changes back into a form and tells the member so. If it is still being saved, it is marked as busy. */
export function restoreFormDraft(app: RpChatApp, form: HTMLFormElement, id = form.id): void {
  const typed = draftChanges(app, id);
  const isFresh = Object.keys(typed).length > 0 && !isChanged(form);
  fillForm(form, typed);
  if (app.model.saving.has(id)) form.dataset.saving = "true";
  else if (isFresh) {
    // The story may hold the same text by now: then nothing is unsaved.
    saveFormDraft(app, form, id);
    if (isChanged(form)) showUnsavedNotice(form, () => discardFormDraft(app, id));
  }
}
