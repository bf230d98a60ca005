import { nothingUnsaved } from "../../infrastructure/typed-work";
import { reasonOf } from "../../kit/reason";
import type { FormValues, RpChatApp } from "./app-types";
import { updateSend } from "./composer";
import { toast } from "./toast";

/** The named fields of a form; of two with one name the later wins. A box without its tick is an empty text. */
export const valuesOf = (form: HTMLFormElement): FormValues =>
  Object.fromEntries([
    ...[...form.querySelectorAll<HTMLInputElement>("input[type=checkbox][name]")].map(({ name }) => [name, ""]),
    ...[...new FormData(form)].map(([name, value]) => [name, String(value)]),
  ]);

/**
 * What the member changed since the form was drawn or last saved. The story may have gone on behind all the rest, which
 * therefore is neither kept nor written.
 */
export function changesIn(form: HTMLFormElement): FormValues {
  const drawn = form.cloneNode(true) as HTMLFormElement;
  drawn.reset();
  const before = valuesOf(drawn);
  return Object.fromEntries(Object.entries(valuesOf(form)).filter(([name, value]) => value !== before[name]));
}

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
  const { model, tools } = app;
  const [values, changes] = [valuesOf(form), changesIn(form)];
  const found = tools.form(form.id);
  if (!found) return;
  let next: string | undefined;
  let outcome: "saved" | "later";
  try {
    outcome = await model.change(() => {
      next = found.write(app, values, changes, found.rest);
    });
  } catch (refusal) {
    fillForm(form, changes);
    throw refusal;
  }
  settle(form, values);
  keepTyped(app, form);
  // Whoever has left the form meanwhile stays where they are.
  if (next !== undefined && form.isConnected) app.navigate(next);
  toast(app, model.words[outcome]);
}

/** What was saved is what the fields begin with from now on, unless the member has typed on. */
function settle(form: HTMLFormElement, saved: FormValues): void {
  for (const field of form.elements) {
    if (!isField(field) || !Object.hasOwn(saved, field.name)) continue;
    if (field instanceof HTMLSelectElement) {
      for (const option of field.options) option.defaultSelected = option.value === saved[field.name];
    } else if (field instanceof HTMLInputElement && (field.type === "radio" || field.type === "checkbox")) {
      field.defaultChecked = field.value === saved[field.name];
    } else {
      field.defaultValue = saved[field.name] ?? "";
    }
  }
  if (Object.keys(changesIn(form)).length === 0) nothingUnsaved(form);
}

/** What was typed into a tool's form and not yet saved waits under the form's id, wherever that form is shown next. */
export function keepTyped({ model }: Pick<RpChatApp, "model">, form: HTMLFormElement): void {
  const changes = changesIn(form);
  if (Object.keys(changes).length > 0) model.data.formDrafts[form.id] = changes;
  else delete model.data.formDrafts[form.id];
  model.persist();
}

/** What waits there, for a screen that follows what is typed. */
export const typedInto = ({ model }: Pick<RpChatApp, "model">, formId: string): FormValues =>
  model.data.formDrafts[formId] ?? {};

/** Puts it into the forms that are new on the page. */
export function restoreTyped(app: RpChatApp): void {
  for (const form of app.root.querySelectorAll<HTMLFormElement>(".tool-shell form[id]")) {
    if (restored.has(form) || form.closest("[data-module]")) continue;
    restored.add(form);
    fillForm(form, typedInto(app, form.id));
  }
}
const restored = new WeakSet<HTMLFormElement>();

export function fillForm(form: HTMLFormElement, values: FormValues): void {
  for (const [name, value] of Object.entries(values)) {
    for (const field of form.querySelectorAll(`[name="${CSS.escape(name)}"]`)) {
      if (field instanceof HTMLInputElement && (field.type === "radio" || field.type === "checkbox")) {
        field.checked = field.value === value;
      } else if (isField(field)) field.value = value;
    }
  }
}

export type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

export const isField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement || target instanceof HTMLSelectElement;
