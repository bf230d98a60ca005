import { chooseOption } from "../../kit/choose-option";
import { valueAt } from "../../kit/field-paths";
import { sameJson } from "../../kit/json";
import { partOf } from "../../kit/part-of";
import type { Fields } from "../../kit/read";
import { allFit, limitOf, limitText } from "../../kit/text-limits";
import { type Changes, withChanges } from "./changes";
import { type EntryField, onEntry, showFault } from "./controls";
import { asKindOf, asText, itemsIn } from "./value-kinds";

/** One fact of a creation, with the rules for its field. */
export interface FormField {
  /** The fact's place in the record, which is also the name of its field: `profile.identity.age`. */
  path: string;
  /** Other places of the same fact. They are read when `path` is empty, and every change is written there, too. */
  also?: readonly string[];
  /** The most letters that can be typed. A longer text from elsewhere is shown whole, but can't grow. */
  limit?: number;
  /** What separates the items of a stored list. By default line breaks, or commas in a field of one line. */
  between?: string;
  /**
   * What the typed text is stored as; `lines` is a list with one item a line. By default, the kind of value that it
   * replaces.
   */
  storedAs?: "text" | "list" | "lines";
  /** Turns a stored value into the text that the member sees, if the two differ. */
  shownAs?(value: unknown): unknown;
  /** What is wrong with a text, or an empty text. `stored` is what the field held before the member typed. */
  fault?(text: string, stored: string): string;
}

export interface RecordForm {
  show(record: Fields): void;
  /** Shows what is wrong, and goes to the first field that has a fault. */
  check(): boolean;
}

/**
 * Fills the fields in `root` that are named after the entries, and reports each change. A field can have a line for its
 * fault and one for its length, with its own id and `-error` or `-count`. In a card, an element with `[data-count-for]`
 * shows how many of the card's fields are filled in.
 */
export function recordForm(
  root: HTMLElement,
  signal: AbortSignal,
  given: { entries: readonly FormField[]; record: Fields; changed(changes: Changes): void },
): RecordForm {
  const entries = new Map(given.entries.map((entry) => [entry.path, entry]));
  const stored = new Map<string, string>();
  let { record } = given;
  const fieldOf = ({ path }: FormField) => partOf<EntryField>(root, `[name="${path}"]`);

  function show(now: Fields): void {
    record = now;
    for (const entry of entries.values()) {
      const field = fieldOf(entry);
      const text = textIn(now, entry, field);
      fill(
        root,
        field,
        saysTheSame(field, text, (typed) => valueToStore(typed, entry, now)) ? field.value : text,
        entry.limit,
      );
      stored.set(entry.path, enteredIn(root, field));
      showLength(root, field, entry.limit);
    }
    showFilled(root);
  }

  function check(entry: FormField): boolean {
    const field = fieldOf(entry);
    const fault = entry.fault?.(enteredIn(root, field), stored.get(entry.path) ?? "") ?? "";
    showFault(field, partOf(root, `#${field.id}-error`), fault);
    return !fault;
  }

  show(record);
  onEntry(root, signal, (field) => {
    const entry = entries.get(field.name);
    if (!entry) return;
    showLength(root, field, entry.limit);
    showFilled(root);
    if (entry.fault && fieldOf(entry).getAttribute("aria-invalid") === "true") check(entry);
    given.changed(changesOf(entry, valueToStore(field.value, entry, record)));
  });

  return {
    show,
    check() {
      const faulty = [...entries.values()].filter((entry) => entry.fault && !check(entry));
      if (faulty[0]) fieldOf(faulty[0]).focus();
      return faulty.length === 0 && allFit(root);
    },
  };
}

const EMPTY = { text: "", list: [] };

const valueToStore = (typed: string, entry: FormField, record: Fields): unknown =>
  entry.storedAs === "lines"
    ? itemsIn(typed)
    : asKindOf(entry.storedAs ? EMPTY[entry.storedAs] : factIn(record, entry), typed);

/** The rule for a field that can't be empty. */
export const notEmpty =
  (fault: string) =>
  (text: string): string =>
    text.trim() ? "" : fault;

/** The value at the first of the fact's places that has one. */
export const factIn = (record: Fields, { path, also = [] }: FormField): unknown =>
  [path, ...also].map((place) => valueAt(record, place)).find((value) => (value ?? "") !== "");

/** The record with all of these facts, including empty ones, for hosts that read it without a form. */
export const withAllFields =
  (entries: readonly FormField[]) =>
  (record: Fields): Fields => {
    const absent = entries.filter(({ path }) => valueAt(record, path) === undefined);
    const none = ({ storedAs }: FormField) => EMPTY[storedAs === "list" ? "list" : "text"];
    return withChanges(record, new Map(absent.map((entry) => [entry.path, factIn(record, entry) ?? none(entry)])));
  };

/** Writes the value to every place of the fact. */
export const changesOf = ({ path, also = [] }: FormField, value: unknown): Changes =>
  new Map([path, ...also].map((place) => [place, value]));

function textIn(record: Fields, entry: FormField, field: EntryField): string {
  const value = factIn(record, entry);
  const hasLines = field instanceof HTMLTextAreaElement || entry.storedAs === "lines";
  const between = entry.between ?? (hasLines ? "\n" : ", ");
  return asText(entry.shownAs ? entry.shownAs(value) : value, between);
}

/**
 * A space or comma at the end of a text isn't stored. The field keeps it when the record is shown again, since the
 * member may still be typing.
 */
const saysTheSame = (field: EntryField, text: string, kept: (typed: string) => unknown): boolean =>
  !(field instanceof HTMLSelectElement) &&
  field.type !== "radio" &&
  field.value !== "" &&
  sameJson(kept(field.value), kept(text));

const radiosOf = (root: HTMLElement, { name }: EntryField): HTMLInputElement[] =>
  Array.from(root.querySelectorAll<HTMLInputElement>(`[type="radio"][name="${name}"]`));

/** For radio buttons, the value of the chosen one. */
const enteredIn = (root: HTMLElement, field: EntryField): string =>
  field.type === "radio" ? (radiosOf(root, field).find(({ checked }) => checked)?.value ?? "") : field.value;

function fill(root: HTMLElement, field: EntryField, text: string, limit?: number): void {
  if (field.type === "radio") {
    for (const radio of radiosOf(root, field)) radio.checked = radio.value === text;
    return;
  }
  if (field instanceof HTMLSelectElement) {
    choose(field, text);
    return;
  }
  // A text that was typed too long doesn't raise the limit.
  if (field.value === text && limitOf(field) < text.length) return;
  if (field.value !== text) field.value = text;
  if (limit !== undefined) limitText(field, Math.max(limit, field.value.length));
}

/** A stored choice can be an option's value or its label. Any other text becomes an option of its own. */
function choose(select: HTMLSelectElement, text: string): void {
  const known = Array.from(select.options).find(({ value, label }) => value === text || (text && label === text));
  if (!known) select.add(new Option(text, text));
  chooseOption(select, known?.value ?? text);
}

function showLength(root: HTMLElement, field: EntryField, limit = 0): void {
  const line = root.querySelector<HTMLElement>(`#${field.id}-count`);
  const inWords = (length: number) => length.toLocaleString("en-US");
  if (line) line.textContent = inWords(field.value.length) + (line.dataset.between ?? "/") + inWords(limit);
}

function showFilled(root: HTMLElement): void {
  for (const count of root.querySelectorAll("[data-count-for]")) {
    const fields = Array.from(count.closest(".card")?.querySelectorAll<EntryField>("[name]") ?? []);
    count.textContent = String(fields.filter(({ value }) => value.trim()).length);
  }
}
