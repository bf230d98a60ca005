import { chooseOption } from "../../kit/choose-option";
import type { FormValues } from "./app-types";

/** Reads and fills forms, and finds out what the member has changed in them. */

export type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

export const isField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement || target instanceof HTMLSelectElement;

const isTickBox = (field: Field): field is HTMLInputElement =>
  field instanceof HTMLInputElement && (field.type === "radio" || field.type === "checkbox");

export const fieldsCalled = (form: HTMLFormElement, name: string): Field[] =>
  [...form.querySelectorAll(`[name="${CSS.escape(name)}"]`)].filter(isField);

/** The names of all fields in the same fieldset, which are one answer; without a fieldset, only the given name. */
export function fieldGroupOf(form: HTMLFormElement, name: string): string[] {
  const set = fieldsCalled(form, name)[0]?.closest("fieldset");
  if (!set) return [name];
  return [...new Set([...set.querySelectorAll("[name]")].filter(isField).map((field) => field.name))];
}

/**
 * The values of a form's named fields. Of two fields with one name the later counts; an unticked box is an empty text.
 */
export const valuesOf = (form: HTMLFormElement): FormValues =>
  Object.fromEntries([
    ...[...form.querySelectorAll<HTMLInputElement>("input[type=checkbox][name]")].map(({ name }) => [name, ""]),
    ...[...new FormData(form)].map(([name, value]) => [name, String(value)]),
  ]);

function valuesAsDrawn(form: HTMLFormElement): FormValues {
  const drawn = form.cloneNode(true) as HTMLFormElement;
  drawn.reset();
  return valuesOf(drawn);
}

/** The answers that a member has changed, and what their fields held before the member began to type. */
export interface FormChanges {
  changes: FormValues;
  original: FormValues;
}

/**
 * What the member has changed since the form was drawn or last saved. All other fields are neither kept nor saved,
 * since the story may have newer values for them.
 */
export function changesIn(form: HTMLFormElement, earlier?: FormChanges): FormChanges {
  const [drawn, now] = [valuesAsDrawn(form), valuesOf(form)];
  const changed = Object.keys(now).filter((name) => now[name] !== drawn[name]);
  const names = new Set(changed.flatMap((name) => fieldGroupOf(form, name)));
  const each = (read: (name: string) => string | undefined): FormValues =>
    Object.fromEntries([...names].map((name) => [name, read(name) ?? ""]));
  return { changes: each((name) => now[name]), original: each((name) => earlier?.original[name] ?? drawn[name]) };
}

export const isChanged = (form: HTMLFormElement): boolean => Object.keys(changesIn(form).changes).length > 0;

export function fillForm(form: HTMLFormElement, values: FormValues): void {
  for (const [name, value] of Object.entries(values)) {
    for (const field of fieldsCalled(form, name)) {
      if (isTickBox(field)) field.checked = field.value === value;
      else if (field.value === value) continue;
      else if (field instanceof HTMLSelectElement) chooseOption(field, value);
      else field.value = value;
    }
  }
}

/** Makes `saved` the values from which changes are counted. What the member has typed since `sent` stays. */
export function setSavedValues(form: HTMLFormElement, saved: FormValues, sent: FormValues): void {
  const untouched = Object.keys(saved).filter((name) => valuesOf(form)[name] === sent[name]);
  for (const field of form.elements) {
    if (!isField(field) || !Object.hasOwn(saved, field.name)) continue;
    if (field instanceof HTMLSelectElement) {
      for (const option of field.options) option.defaultSelected = option.value === saved[field.name];
    } else if (isTickBox(field)) field.defaultChecked = field.value === saved[field.name];
    else field.defaultValue = saved[field.name] ?? "";
  }
  fillForm(form, Object.fromEntries(untouched.map((name) => [name, saved[name] ?? ""])));
}
