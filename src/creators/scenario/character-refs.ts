/*
 * Publishes functions on the window with which a host looks up a scenario's characters and lets
 * the member choose among them. They exist there only after `characterRefs` has run. Lookups read
 * the draft and the device's sheets anew at each call, whereas a field or picker gets its people
 * once, when it is made. Ids may come in any form and are turned into text before they are
 * compared.
 */
import { accountStore } from "../../backend/account-store";
import { elementOf, html } from "../../kit/html";
import { publish } from "../../kit/publish";
import { type Fields, isRecord, looseTextOf } from "../../kit/read";
import { writeJson } from "../../kit/storage";
import { readScenario } from "./record";
import { type SheetChoice, sheetField, sheetPicker } from "./sheet-field";
import { type CharacterSheet, idsIn, OLDER_SHEETS_KEY, type People, peopleOf, sheetsOnDevice } from "./sheets";

/** What a host can ask about the characters of a scenario, and the field in which they are chosen. */
export interface CharacterRefs {
  ids(value: unknown): string[];
  getCast(draft: Fields): string[];
  sheet(id: unknown, draft?: Fields): CharacterSheet | null;
  label(id: unknown, draft?: Fields): string;
  existsInLibrary(id: unknown): boolean;
  /** Returns the ids that aren't in the cast. */
  validateIds(values: unknown, cast: unknown): string[];
  selectionField(options: FieldOptions & { labelText?: string }): HTMLElement;
  picker(options: FieldOptions & { title?: string; modal(title: string, content: HTMLElement): void }): void;
  /** Replaces the characters that the library doesn't have. Throws an error when two of them have the same id. */
  replacePreviewLibrary(rows: unknown): void;
}

interface FieldOptions {
  draft: Fields;
  selected?: readonly string[];
  multiple?: boolean;
  /**
   * Receives the whole selection after each choice, not just what changed.
   */
  onChange?(selected: string[]): void;
}

declare global {
  interface Window {
    RerozoraScenarioCharacterRefs?: CharacterRefs;
  }
}

export const characterRefs = (): void => void publish("RerozoraScenarioCharacterRefs", REFS);

/**
 * Without a draft, an empty scenario is read, so no cast is involved.
 */
const peopleIn = (draft: Fields = {}): People => peopleOf(readScenario(draft), sheetsOnDevice(accountStore));

/**
 * Several characters can be chosen unless `multiple` is exactly false; leaving it out isn't
 * enough.
 */
const choiceIn = ({ draft, selected, multiple, onChange }: FieldOptions): SheetChoice => ({
  people: peopleIn(draft),
  selected: idsIn(selected),
  isSingle: multiple === false,
  // The host gets a copy, which it can change without touching the picker's own list.
  changed: (ids) => onChange?.([...ids]),
});

const REFS: CharacterRefs = {
  ids: idsIn,
  getCast: (draft) => [...peopleIn(draft).cast],
  sheet: (id, draft) => peopleIn(draft).sheet(looseTextOf(id).trim()) ?? null,
  label: (id, draft) => peopleIn(draft).label(looseTextOf(id).trim()),
  existsInLibrary: (id) => peopleIn().hasSheet(looseTextOf(id).trim()),
  // With values "1" and "7" and a cast of "1", the result is "7".
  validateIds(values, cast) {
    const known = idsIn(cast);
    return idsIn(values).filter((id) => !known.includes(id));
  },
  selectionField({ labelText = "Linked characters", ...options }) {
    const place = document.createElement("div");
    sheetField(place, { ...choiceIn(options), label: labelText });
    return place;
  },
  picker({ title = "Select Character Sheets", modal, ...options }) {
    const place = elementOf(html`<div class="sheet-picker"></div>`);
    sheetPicker(place, choiceIn(options));
    modal(title, place);
  },
  replacePreviewLibrary(rows) {
    // Something other than a list becomes an empty one here, which would pass the check of names
    // and ids. That is why the condition below asks for a list again.
    const sheets = Array.isArray(rows) ? rows.filter(isRecord) : [];
    const isWhole = sheets.every(({ id, name }) => looseTextOf(id).trim() && looseTextOf(name).trim());
    // One row that isn't a record makes the whole list fail. An empty list passes and replaces the
    // stored rows with none.
    if (!Array.isArray(rows) || sheets.length < rows.length || !isWhole) {
      throw new Error("Character Sheet records need unique, non-empty id and name");
    }
    // `idsIn` leaves out repeated ids, so "a", "a" and "b" give two ids for three rows.
    if (idsIn(sheets.map(({ id }) => id)).length < sheets.length) throw new Error("Duplicate Character Sheet IDs");
    // Comes after all checks, so a rejected list leaves the stored rows as they were.
    if (!writeJson(accountStore, OLDER_SHEETS_KEY, rows))
      throw new Error("This device doesn’t have enough space to save them.");
  },
};
