import { chooseOption } from "../../kit/choose-option";
import type { FormValues } from "./app-types";

/** What a form says, and what its member has changed in it. */

export type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

export const isField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement || target instanceof HTMLSelectElement;

const isTicked = (field: Field): field is HTMLInputElement =>
  field instanceof HTMLInputElement && (field.type === "radio" || field.type === "checkbox");

export const fieldsCalled = (form: HTMLFormElement, name: string): Field[] =>
  [...form.querySelectorAll(`[name="${CSS.escape(name)}"]`)].filter(isField);

/** The fields that are one answer together with this one: all of its fieldset, else itself alone. */
export function answerOf(form: HTMLFormElement, name: string): string[] {
  const set = fieldsCalled(form, name)[0]?.closest("fieldset");
  if (!set) return [name];
  return [...new Set([...set.querySelectorAll("[name]")].filter(isField).map((field) => field.name))];
}

/** The named fields of a form; of two with one name the later wins. A box without its tick is an empty text. */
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

/** The answers that a member has changed, and what each field of theirs said when they began. */
export interface Typed {
  changes: FormValues;
  began: FormValues;
}

/**
 * What the member changed since the form was drawn or last saved. The story may have gone on behind all the rest, which
 * therefore is neither kept nor written.
 */
export function typedIn(form: HTMLFormElement, earlier?: Typed): Typed {
  const [drawn, now] = [valuesAsDrawn(form), valuesOf(form)];
  const changed = Object.keys(now).filter((name) => now[name] !== drawn[name]);
  const names = new Set(changed.flatMap((name) => answerOf(form, name)));
  const each = (read: (name: string) => string | undefined): FormValues =>
    Object.fromEntries([...names].map((name) => [name, read(name) ?? ""]));
  return { changes: each((name) => now[name]), began: each((name) => earlier?.began[name] ?? drawn[name]) };
}

export const isChanged = (form: HTMLFormElement): boolean => Object.keys(typedIn(form).changes).length > 0;

export function fillForm(form: HTMLFormElement, values: FormValues): void {
  for (const [name, value] of Object.entries(values)) {
    for (const field of fieldsCalled(form, name)) {
      if (isTicked(field)) field.checked = field.value === value;
      else if (field.value === value) continue;
      else if (field instanceof HTMLSelectElement) chooseOption(field, value);
      else field.value = value;
    }
  }
}

/** `saved` is what the fields begin with from now on. What the member has typed on since `sent` stays. */
export function beginWith(form: HTMLFormElement, saved: FormValues, sent: FormValues): void {
  const untouched = Object.keys(saved).filter((name) => valuesOf(form)[name] === sent[name]);
  for (const field of form.elements) {
    if (!isField(field) || !Object.hasOwn(saved, field.name)) continue;
    if (field instanceof HTMLSelectElement) {
      for (const option of field.options) option.defaultSelected = option.value === saved[field.name];
    } else if (isTicked(field)) field.defaultChecked = field.value === saved[field.name];
    else field.defaultValue = saved[field.name] ?? "";
  }
  fillForm(form, Object.fromEntries(untouched.map((name) => [name, saved[name] ?? ""])));
}
