import { nothingUnsaved } from "../../infrastructure/typed-work";
import { contentOf } from "../../kit/html";
import { reasonOf } from "../../kit/reason";
import type { FormValues, RpChatApp } from "./app-types";
import { catchUp, mayReplace, withLinesFrom } from "./changed-elsewhere";
import { updateSend } from "./composer";
import { fillForm, isChanged, settle, type Typed, typedIn, valuesOf } from "./form-values";
import { toast } from "./toast";

/** One submission at a time; its button stays as it is, with the focus. A failure is said, and leaves everything as it was typed. */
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

/** Writes a tool's form into the story and saves it. What is refused stays typed. */
export async function saveToolForm(app: RpChatApp, form: HTMLFormElement): Promise<void> {
  const { saving } = app.state;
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
  // What is new stands nowhere yet.
  const now = form.id.endsWith("/") ? null : formAt(app, route, form.id);
  const { changes } = now ? withLinesFrom(now, typed) : typed;
  if (now && !(await mayReplace({ ...typed, changes }, now))) return;
  const values = { ...(now ? valuesOf(now) : sent), ...changes };
  let next: string | undefined;
  let outcome: "saved" | "later";
  try {
    outcome = await model.change(() => {
      next = found.write(app, values, changes, found.rest);
    });
  } catch (refusal) {
    // The member may have typed on meanwhile.
    fillForm(form, { ...typed.changes, ...typedInto(app, form.id) });
    throw refusal;
  }
  // Whoever has typed on, perhaps after coming back to the form, begins with what stands there by now.
  delete model.data.formDrafts[form.id];
  const stands = formAt(app, route, form.id);
  const shown = shownFor(app, form);
  for (const each of new Set([form, shown])) settle(each, stands ? valuesOf(stands) : values, sent);
  if (!isChanged(form)) nothingUnsaved(form);
  keepTyped(app, shown);
  // Whoever has left the form meanwhile stays where they are.
  if (next !== undefined && form.isConnected) app.navigate(next);
  toast(app, model.words[outcome]);
}

/** The same form on the page: another element for whoever has left and come back. */
const shownFor = ({ root }: RpChatApp, form: HTMLFormElement): HTMLFormElement =>
  root.querySelector<HTMLFormElement>(`form#${CSS.escape(form.id)}`) ?? form;

/** The form as its screen would draw it by now, wherever the member has gone. */
function formAt(app: RpChatApp, route: string, id: string): HTMLFormElement | null {
  const found = app.tools.at(route);
  const screen = found?.tool.screen;
  if (typeof screen !== "function") return null;
  return contentOf(screen(app, found?.rest ?? "")).querySelector<HTMLFormElement>(`form#${CSS.escape(id)}`);
}

type Model = Pick<RpChatApp, "model">;

/** What was typed into a tool's form and not yet saved waits under the form's id, wherever that form is shown next. */
export function keepTyped(app: Model, form: HTMLFormElement, id = form.id): void {
  const { changes, began } = typedIn(form, keptTyped(app, id));
  const { formDrafts } = app.model.data;
  if (Object.keys(changes).length > 0) {
    const before = Object.entries(began).map(([name, value]) => [BEGAN + name, value]);
    formDrafts[id] = { ...changes, ...Object.fromEntries(before) };
  } else delete formDrafts[id];
  app.model.persist();
}

/** Stands before the name of a field where the draft says what the member began with. */
const BEGAN = "began ";

export function keptTyped({ model }: Model, id: string): Typed {
  const kept = Object.entries(model.data.formDrafts[id] ?? {});
  const isBegan = ([name]: [string, string]) => name.startsWith(BEGAN);
  return {
    changes: Object.fromEntries(kept.filter((each) => !isBegan(each))),
    began: Object.fromEntries(kept.filter(isBegan).map(([name, value]) => [name.slice(BEGAN.length), value])),
  };
}

/** What waits there, for a screen that follows what is typed. */
export const typedInto = (app: Model, formId: string): FormValues => keptTyped(app, formId).changes;

/**
 * Puts it into the forms on the page. An answer of several fields stays whole, whatever the story says by now. Whoever
 * comes back to a form that is still being saved finds it so.
 */
export function restoreTyped(app: RpChatApp): void {
  for (const form of app.root.querySelectorAll<HTMLFormElement>(".tool-shell form[id]")) {
    if (form.closest("[data-module]")) continue;
    fillForm(form, typedInto(app, form.id));
    if (app.state.saving.has(form.id)) form.dataset.saving = "true";
  }
}
