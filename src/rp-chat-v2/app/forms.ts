import { nothingUnsaved } from "../../infrastructure/typed-work";
import { reasonOf } from "../../kit/reason";
import type { FormValues, RpChatApp } from "./app-types";
import { updateSend } from "./composer";
import { toast } from "./toast";

/** The named fields of a form; of two with one name the later wins. */
export const valuesOf = (form: HTMLFormElement): FormValues =>
  Object.fromEntries([...new FormData(form)].map(([name, value]) => [name, String(value)]));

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

/** One submission at a time. A failure is said, and leaves everything as it was typed. */
export async function submitOnce(app: RpChatApp, form: HTMLFormElement, work: () => Promise<void>): Promise<void> {
  if (form.dataset.saving === "true") return;
  const buttons = [...form.querySelectorAll<HTMLButtonElement>('button[type="submit"]')];
  const held = buttons.map(({ disabled }) => disabled);
  form.dataset.saving = "true";
  for (const button of buttons) button.disabled = true;
  try {
    await work();
  } catch (failure) {
    toast(app, reasonOf(failure, "This could not be saved. Please try again."));
  } finally {
    delete form.dataset.saving;
    buttons.forEach((button, at) => {
      button.disabled = held[at] === true;
    });
    updateSend(app);
  }
}

/** Writes a tool's form into the story and saves it. */
export async function saveToolForm(app: RpChatApp, form: HTMLFormElement): Promise<void> {
  const { model } = app;
  const [values, changes] = [valuesOf(form), changesIn(form)];
  nothingChanged(form);
  app.tools.form(form.id)?.(app, values, changes);
  delete model.data.formDrafts[form.id];
  await model.save();
  nothingUnsaved(form);
  toast(app, model.words.saved);
}

/** What the form says now is what it was drawn with. */
function nothingChanged(form: HTMLFormElement): void {
  for (const field of form.elements) {
    if (field instanceof HTMLSelectElement) {
      for (const option of field.options) option.defaultSelected = option.selected;
    } else if (field instanceof HTMLInputElement && (field.type === "radio" || field.type === "checkbox")) {
      field.defaultChecked = field.checked;
    } else if (field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement) {
      field.defaultValue = field.value;
    }
  }
}

/** What was typed into a tool's form and not yet saved waits under the form's id, wherever that form is shown next. */
export function keepTyped({ model }: Pick<RpChatApp, "model">, form: HTMLFormElement): void {
  model.data.formDrafts[form.id] = changesIn(form);
  model.persist();
}

export function restoreTyped({ model, root }: RpChatApp): void {
  for (const form of root.querySelectorAll<HTMLFormElement>(".tool-shell form[id]")) {
    if (!form.closest("[data-module]")) fillForm(form, model.data.formDrafts[form.id] ?? {});
  }
}

export function fillForm(form: HTMLFormElement, values: FormValues): void {
  for (const [name, value] of Object.entries(values)) {
    for (const field of form.querySelectorAll(`[name="${CSS.escape(name)}"]`)) {
      if (field instanceof HTMLInputElement && field.type === "radio") field.checked = field.value === value;
      else if (isField(field)) field.value = value;
    }
  }
}

export type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

export const isField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement || target instanceof HTMLSelectElement;
