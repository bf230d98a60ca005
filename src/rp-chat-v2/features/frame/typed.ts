import { sameJson } from "../../../kit/json";

/**
 * What a member has typed into an editor: for each field they changed, all its values (a group of checkboxes has as
 * many as are ticked). Fields left alone belong to the record, whatever has become of it since.
 */
export type Typed = Readonly<Record<string, readonly string[]>>;

/** Keeps what was typed when its editor closes without having been saved. */
export interface TypedWords {
  read(editor: string): Typed;
  keep(editor: string, typed: Typed): void;
  /** While they are being saved, they may become part of the story. */
  saving?(editor: string, isSaving: boolean): void;
}

/** For a module that stands alone: the words live as long as its screen. */
export function wordsInMemory(): TypedWords {
  const kept = new Map<string, Typed>();
  return {
    read: (editor) => kept.get(editor) ?? {},
    keep: (editor, typed) => void kept.set(editor, typed),
  };
}

/**
 * The key of a record's editor. A record that came without an id is known by its place, which may be another's by the
 * next reading: its title tells them apart.
 */
export const editorOf = (id: string, title: string): string =>
  /^[a-z]+-\d+\+*$/.test(id) ? `edit:${id}:${title}` : `edit:${id}`;

export function valuesIn(form: HTMLFormElement): Typed {
  const values: Record<string, string[]> = {};
  for (const { name } of fieldsOf(form)) if (name) values[name] ??= [];
  for (const [name, value] of new FormData(form)) values[name]?.push(String(value));
  return values;
}

/** The fields that no longer say what they were drawn with. */
export function typedIn(form: HTMLFormElement): Typed {
  const changed = new Set(
    fieldsOf(form)
      .filter(isChanged)
      .map(({ name }) => name),
  );
  return Object.fromEntries(Object.entries(valuesIn(form)).filter(([name]) => changed.has(name)));
}

function drawnIn(form: HTMLFormElement): Typed {
  const drawn = form.cloneNode(true) as HTMLFormElement;
  drawn.reset();
  return valuesIn(drawn);
}

/** What each changed field said when the member began to change it. */
export function begunIn(form: HTMLFormElement, earlier: Typed): Typed {
  const names = Object.keys(typedIn(form));
  if (names.join() === Object.keys(earlier).join()) return earlier;
  const drawn = drawnIn(form);
  return Object.fromEntries(names.map((name) => [name, earlier[name] ?? drawn[name] ?? []]));
}

/** A form as its member knows it, and what of that it would no longer say by itself. */
export interface Seen {
  typed: Typed;
  values: Typed;
}

/**
 * Fields left alone follow their record while it changes elsewhere, and their member sees it. What they were writing
 * over by then, they haven't seen: null when there is no such field.
 */
export function seenIn(form: HTMLFormElement, begun: Typed): Seen | null {
  const drawn = drawnIn(form);
  const typed = Object.fromEntries(Object.entries(begun).filter(([name, said]) => !sameJson(said, drawn[name] ?? [])));
  return Object.keys(typed).length > 0 ? { typed, values: { ...drawn, ...typed } } : null;
}

/** The saved texts over which the member is writing in these fields, by the fields' labels. */
export function savedUnder(form: HTMLFormElement, typed: Typed): SavedText[] {
  const drawn = drawnIn(form);
  const isText = (field: Field) => !isTicked(field) && !(field instanceof HTMLSelectElement);
  return fieldsOf(form)
    .filter((field) => Object.hasOwn(typed, field.name) && isText(field))
    .map(({ name, labels }) => ({ label: labels?.[0]?.textContent ?? "", text: drawn[name]?.[0] ?? "" }))
    .filter(({ text }) => text !== "");
}

export interface SavedText {
  label: string;
  text: string;
}

export function typeAgain(form: HTMLFormElement, typed: Typed): void {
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
 * A stored list after its checkboxes were ticked: what had no box stays, and so does the order, so that an untouched
 * group changes nothing.
 */
export const tickedOver = (
  before: readonly string[],
  boxes: readonly string[],
  ticked: readonly string[] = [],
): string[] => [
  ...before.filter((value) => !boxes.includes(value) || ticked.includes(value)),
  ...ticked.filter((value) => !before.includes(value)),
];
