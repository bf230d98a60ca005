import { contentOf } from "../../kit/html";
import { newId } from "../../kit/ids";
import { reasonOf } from "../../kit/reason";
import { nothingUnsaved } from "../../kit/typed-work";
import type { FormValues, RpChatApp } from "./app-types";
import { catchUp, mayReplace, withLinesFrom } from "./changed-elsewhere";
import { updateSend } from "./composer";
import { keepFocus } from "./focus";
import { beginWith, fillForm, isChanged, type Typed, typedIn, valuesOf } from "./form-values";
import { toast } from "./toast";
import type { Written } from "./tool";
import { noLongerUnsaved, tellUnsaved } from "./unsaved-notice";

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
    await saveTyped(app, form);
  } finally {
    saving.delete(form.id);
    delete shownFor(app, form).dataset.saving;
  }
}

async function saveTyped(app: RpChatApp, form: HTMLFormElement): Promise<void> {
  const { model, tools } = app;
  const found = tools.form(form.id);
  if (!found) return;
  const { route } = app.state;
  const [sent, typed] = [valuesOf(form), typedIn(form, keptTyped(app, form.id))];
  await catchUp(app);
  // A new entry isn't part of the story yet, so there is nothing to compare it with.
  const isNew = form.id.endsWith("/");
  const now = isNew ? null : formAt(app, route, form.id);
  const { changes } = now ? withLinesFrom(now, typed) : typed;
  if (now && !(await mayReplace({ ...typed, changes }, now))) return;
  const values = { ...(now ? valuesOf(now) : sent), ...changes };
  const id = isNew ? newId() : found.rest;
  let written: Written | undefined;
  let outcome: "saved" | "later";
  try {
    outcome = await model.change(() => {
      written = found.write(app, values, changes, id);
    });
  } catch (refusal) {
    // The member may have typed more while the form was being saved.
    fillForm(form, { ...typed.changes, ...typedInto(app, form.id) });
    throw refusal;
  }
  // From now on, changes are counted from what was saved. What the member has typed since then becomes a new draft.
  delete model.data.formDrafts[form.id];
  const name = isNew ? form.id + id : form.id;
  const stands = formAt(app, written?.editedAt ?? route, name);
  const shown = shownFor(app, form);
  for (const each of new Set([form, shown])) beginWith(each, stands ? valuesOf(stands) : values, sent);
  if (!isChanged(form)) nothingUnsaved(form);
  keepTyped(app, shown, name);
  // A member who has left the form in the meantime isn't moved to another screen.
  if (written && shown.isConnected) goOn(app, isChanged(shown) ? written.editedAt : written.readAt);
  toast(app, model.words[outcome]);
}

/** Goes to the route, and puts the focus back into the field in which the member was typing. */
function goOn(app: RpChatApp, route: string): void {
  if (route === app.state.route) return;
  const backToField = keepFocus(app.root);
  app.navigate(route);
  backToField();
}

/** The form's element on the page. It is another one if the member has left the form and come back. */
const shownFor = ({ root }: RpChatApp, form: HTMLFormElement): HTMLFormElement =>
  root.querySelector<HTMLFormElement>(`form#${CSS.escape(form.id)}`) ?? form;

/** The form as its screen would draw it from the story as it is now, whichever screen is open. */
function formAt(app: RpChatApp, route: string, id: string): HTMLFormElement | null {
  const found = app.tools.at(route);
  const screen = found?.tool.screen;
  if (typeof screen !== "function") return null;
  return contentOf(screen(app, found?.rest ?? "")).querySelector<HTMLFormElement>(`form#${CSS.escape(id)}`);
}

type Model = Pick<RpChatApp, "model">;

/** Keeps the unsaved changes of a tool's form as a draft under the form's id, or under the given one. */
export function keepTyped(app: Model, form: HTMLFormElement, id = form.id): void {
  const { changes, began } = typedIn(form, keptTyped(app, id));
  const { formDrafts } = app.model.data;
  if (Object.keys(changes).length > 0) {
    const before = Object.entries(began).map(([name, value]) => [BEGAN + name, value]);
    formDrafts[id] = { ...changes, ...Object.fromEntries(before) };
  } else {
    delete formDrafts[id];
    noLongerUnsaved(form);
  }
  app.model.persist();
}

export function forgetTyped({ model, render }: Pick<RpChatApp, "model" | "render">, id: string): void {
  delete model.data.formDrafts[id];
  model.persist();
  render();
}

/** Marks the names under which a draft keeps what its fields held before the member typed. */
const BEGAN = "began ";

export function keptTyped({ model }: Model, id: string): Typed {
  const kept = Object.entries(model.data.formDrafts[id] ?? {});
  const isBegan = ([name]: [string, string]) => name.startsWith(BEGAN);
  return {
    changes: Object.fromEntries(kept.filter((each) => !isBegan(each))),
    began: Object.fromEntries(kept.filter(isBegan).map(([name, value]) => [name.slice(BEGAN.length), value])),
  };
}

/** The unsaved changes of a form. */
export const typedInto = (app: Model, formId: string): FormValues => keptTyped(app, formId).changes;

/**
 * Puts unsaved changes back into the forms on the page. An answer that takes several fields is put back whole, even if
 * the story has changed some of them.
 */
export function restoreTyped(app: RpChatApp): void {
  for (const form of app.root.querySelectorAll<HTMLFormElement>(".tool-shell form[id]")) {
    if (!form.closest("[data-module]")) bringBack(app, form);
  }
}

/** Puts unsaved changes back into a form and tells the member so. If it is still being saved, it is marked as busy. */
export function bringBack(app: RpChatApp, form: HTMLFormElement, id = form.id): void {
  const typed = typedInto(app, id);
  const isFresh = Object.keys(typed).length > 0 && !isChanged(form);
  fillForm(form, typed);
  if (app.model.saving.has(id)) form.dataset.saving = "true";
  else if (isFresh) {
    // The story may hold the same text by now: then nothing is unsaved.
    keepTyped(app, form, id);
    if (isChanged(form)) tellUnsaved(form, () => forgetTyped(app, id));
  }
}
