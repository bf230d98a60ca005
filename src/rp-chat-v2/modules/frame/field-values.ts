import { sameJson } from "../../../kit/json";

/**
 * The fields of an editor that a member has changed, each with all its values: a group of checkboxes has one for each
 * ticked box. Other fields aren't listed, since they follow their record.
 */
export type FieldValues = Readonly<Record<string, readonly string[]>>;

/** Keeps what was typed in editors that were closed without saving. */
export interface EditorDrafts {
  read(editor: string): FieldValues;
  keep(editor: string, typed: FieldValues): void;
  /** Notes whether an editor is being saved. Its text is then kept with the change, and no longer as a draft. */
  saving?(editor: string, isSaving: boolean): void;
}

/** For a module on a page of its own: what was typed is kept as long as the module is shown. */
export function draftsInMemory(): EditorDrafts {
  const kept = new Map<string, FieldValues>();
  return {
    read: (editor) => kept.get(editor) ?? {},
    keep: (editor, typed) => void kept.set(editor, typed),
  };
}

/**
 * The name of a record's editor. A record without an id of its own has one from its place in the list, which another
 * record may have after the next reading. So its title is part of the name.
 */
export const editorKey = (id: string, title: string): string =>
  /^[a-z]+-\d+\+*$/.test(id) ? `edit:${id}:${title}` : `edit:${id}`;

export function valuesIn(form: HTMLFormElement): FieldValues {
  const values: Record<string, string[]> = {};
  for (const { name } of fieldsOf(form)) if (name) values[name] ??= [];
  for (const [name, value] of new FormData(form)) values[name]?.push(String(value));
  return values;
}

/** The fields whose values are no longer those with which they were drawn. */
export function changedValuesIn(form: HTMLFormElement): FieldValues {
  const changed = new Set(
    fieldsOf(form)
      .filter(isChanged)
      .map(({ name }) => name),
  );
  return Object.fromEntries(Object.entries(valuesIn(form)).filter(([name]) => changed.has(name)));
}

/** The values with which the form was drawn. */
function initialValuesIn(form: HTMLFormElement): FieldValues {
  const copy = form.cloneNode(true) as HTMLFormElement;
  copy.reset();
  return valuesIn(copy);
}

/** What each changed field held when the member began to change it. */
export function valuesBeforeTyping(form: HTMLFormElement, earlier: FieldValues): FieldValues {
  const names = Object.keys(changedValuesIn(form));
  if (names.join() === Object.keys(earlier).join()) return earlier;
  const initial = initialValuesIn(form);
  return Object.fromEntries(names.map((name) => [name, earlier[name] ?? initial[name] ?? []]));
}

/** The values of a form as the member has seen them. `typed` has those that have been replaced in the meantime. */
export interface SeenValues {
  typed: FieldValues;
  values: FieldValues;
}

/**
 * Unchanged fields follow their record, so the member sees what is saved elsewhere. In a field that they were changing,
 * they haven't seen it. Returns null if there is no such field.
 */
export function seenValuesIn(form: HTMLFormElement, beforeTyping: FieldValues): SeenValues | null {
  const initial = initialValuesIn(form);
  const typed = Object.fromEntries(
    Object.entries(beforeTyping).filter(([name, values]) => !sameJson(values, initial[name] ?? [])),
  );
  return Object.keys(typed).length > 0 ? { typed, values: { ...initial, ...typed } } : null;
}

/** The saved texts that the member is about to overwrite in these fields, with the fields' labels. */
export function overwrittenTexts(form: HTMLFormElement, typed: FieldValues): SavedText[] {
  const initial = initialValuesIn(form);
  const isText = (field: Field) => !isTicked(field) && !(field instanceof HTMLSelectElement);
  return fieldsOf(form)
    .filter((field) => Object.hasOwn(typed, field.name) && isText(field))
    .map(({ name, labels }) => ({ label: labels?.[0]?.textContent ?? "", text: initial[name]?.[0] ?? "" }))
    .filter(({ text }) => text !== "");
}

export interface SavedText {
  label: string;
  text: string;
}

export function restoreValues(form: HTMLFormElement, typed: FieldValues): void {
  for (const field of fieldsOf(form)) {
    const values = Object.hasOwn(typed, field.name) ? typed[field.name] : undefined;
    if (!values) continue;
    if (isTicked(field)) field.checked = values.includes(field.value);
    else field.value = values[0] ?? "";
  }
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

const fieldsOf = (form: HTMLFormElement): Field[] => [...form.querySelectorAll<Field>("input, textarea, select")];

const isTicked = (field: Field): field is HTMLInputElement =>
  field instanceof HTMLInputElement && (field.type === "checkbox" || field.type === "radio");

function isChanged(field: Field): boolean {
  if (field instanceof HTMLSelectElement) {
    const drawn = [...field.options].find(({ defaultSelected }) => defaultSelected) ?? field.options[0];
    return field.value !== drawn?.value;
  }
  return isTicked(field) ? field.checked !== field.defaultChecked : field.value !== field.defaultValue;
}

/**
 * A stored list after its checkboxes were ticked. Values without a box stay, and so does the order: if nothing was
 * ticked or unticked, the list is the same.
 */
export const applyCheckboxes = (
  before: readonly string[],
  boxes: readonly string[],
  ticked: readonly string[] = [],
): string[] => [
  ...before.filter((value) => !boxes.includes(value) || ticked.includes(value)),
  ...ticked.filter((value) => !before.includes(value)),
];
