import { chooseOption } from "../../kit/choose-option";
import { sameJson } from "../../kit/json";
import { partOf } from "../../kit/part-of";
import { valueAt } from "../../kit/places";
import type { Fields } from "../../kit/read";
import { allFit, limitOf, limitText } from "../../kit/whole-texts";
import { type Changes, withChanges } from "./changes";
import { type EntryField, onEntry, showFault } from "./controls";
import { asKindOf, asText, itemsIn } from "./value-kinds";

/** One fact of a creation, and what its field minds. */
export interface Entry {
  /** Where the fact stands in the record, and the name of its field: `profile.identity.age`. */
  path: string;
  /** Other places of the same fact. They are read while `path` is empty, and every change reaches them too. */
  also?: readonly string[];
  /** How many letters can be typed. A longer text from elsewhere is shown whole, and only can't grow. */
  limit?: number;
  /** What stands between the items of a stored list; else line breaks, or commas where the field has one line. */
  between?: string;
  /**
   * What the typed text becomes, `lines` being a list with one item a line; else the kind of value that it replaces.
   */
  kept?: "text" | "list" | "lines";
  /** How a stored value reads, where the member sees other words than the record holds. */
  words?(value: unknown): unknown;
  /** What is wrong with a text, or an empty text. `stored` is what the field held before anybody typed. */
  fault?(text: string, stored: string): string;
}

export interface EntryForm {
  show(record: Fields): void;
  /** Says what is wrong, and leads to the first of it. */
  check(): boolean;
}

/**
 * Fills the fields that stand in `root` under their entries' names, and reports each change by itself. A field may have
 * beside it a line for its fault and one for its length, named by its id with `-error` and `-count`; a card may say in
 * `[data-count-for]` how many of its fields are filled in.
 */
export function entryForm(
  root: HTMLElement,
  life: AbortSignal,
  given: { entries: readonly Entry[]; record: Fields; changed(changes: Changes): void },
): EntryForm {
  const entries = new Map(given.entries.map((entry) => [entry.path, entry]));
  const stored = new Map<string, string>();
  let { record } = given;
  const fieldOf = ({ path }: Entry) => partOf<EntryField>(root, `[name="${path}"]`);

  function show(now: Fields): void {
    record = now;
    for (const entry of entries.values()) {
      const field = fieldOf(entry);
      const text = textIn(now, entry, field);
      fill(
        root,
        field,
        saysTheSame(field, text, (typed) => keptFrom(typed, entry, now)) ? field.value : text,
        entry.limit,
      );
      stored.set(entry.path, enteredIn(root, field));
      showLength(root, field, entry.limit);
    }
    showFilled(root);
  }

  function check(entry: Entry): boolean {
    const field = fieldOf(entry);
    const fault = entry.fault?.(enteredIn(root, field), stored.get(entry.path) ?? "") ?? "";
    showFault(field, partOf(root, `#${field.id}-error`), fault);
    return !fault;
  }

  show(record);
  onEntry(root, life, (field) => {
    const entry = entries.get(field.name);
    if (!entry) return;
    showLength(root, field, entry.limit);
    showFilled(root);
    if (entry.fault && fieldOf(entry).getAttribute("aria-invalid") === "true") check(entry);
    given.changed(changesOf(entry, keptFrom(field.value, entry, record)));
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

const keptFrom = (typed: string, entry: Entry, record: Fields): unknown =>
  entry.kept === "lines" ? itemsIn(typed) : asKindOf(entry.kept ? EMPTY[entry.kept] : factIn(record, entry), typed);

/** For what a creation can't be without. */
export const missing =
  (fault: string) =>
  (text: string): string =>
    text.trim() ? "" : fault;

/** The fact as the first of its places has it. */
export const factIn = (record: Fields, { path, also = [] }: Entry): unknown =>
  [path, ...also].map((place) => valueAt(record, place)).find((value) => (value ?? "") !== "");

/** The record with every one of these facts, be it empty, for whoever reads it without a form. */
export const withEach =
  (entries: readonly Entry[]) =>
  (record: Fields): Fields => {
    const absent = entries.filter(({ path }) => valueAt(record, path) === undefined);
    const none = ({ kept }: Entry) => EMPTY[kept === "list" ? "list" : "text"];
    return withChanges(record, new Map(absent.map((entry) => [entry.path, factIn(record, entry) ?? none(entry)])));
  };

/** The same value for every place of the fact. */
export const changesOf = ({ path, also = [] }: Entry, value: unknown): Changes =>
  new Map([path, ...also].map((place) => [place, value]));

function textIn(record: Fields, entry: Entry, field: EntryField): string {
  const value = factIn(record, entry);
  const hasLines = field instanceof HTMLTextAreaElement || entry.kept === "lines";
  const between = entry.between ?? (hasLines ? "\n" : ", ");
  return asText(entry.words ? entry.words(value) : value, between);
}

/**
 * The blank or comma at the end of what is being written isn't stored, and has to outlast the next look at the record.
 */
const saysTheSame = (field: EntryField, text: string, kept: (typed: string) => unknown): boolean =>
  !(field instanceof HTMLSelectElement) &&
  field.type !== "radio" &&
  field.value !== "" &&
  sameJson(kept(field.value), kept(text));

const radiosOf = (root: HTMLElement, { name }: EntryField): HTMLInputElement[] =>
  Array.from(root.querySelectorAll<HTMLInputElement>(`[type="radio"][name="${name}"]`));

/** Of several to choose from, the chosen one's. */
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
  // What is being written too long doesn't become the limit.
  if (field.value === text && limitOf(field) < text.length) return;
  if (field.value !== text) field.value = text;
  if (limit !== undefined) limitText(field, Math.max(limit, field.value.length));
}

/** A stored choice can be its value, its label, or words that the list doesn't know: those join the list. */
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
