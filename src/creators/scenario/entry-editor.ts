import { accountStore } from "../../backend/account-store";
import { typedText } from "../../backend/typed-text";
import { chooseOption } from "../../kit/choose-option";
import { closeCross, openDialog } from "../../kit/dialog";
import { attributes, html, type Markup } from "../../kit/html";
import { sameJson } from "../../kit/json";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { partOf } from "../../kit/part-of";
import { type Fields, isRecord, looseTextOf, parseJson } from "../../kit/read";
import { rebase } from "../../kit/rebase";
import { onEntry, showFault } from "../shared/controls";
import { currentScenarioId } from "./draft";
import { sheetField } from "./sheet-field";
import { idsIn, type People } from "./sheets";
import "./entry-editor.css";

/** What was entered: texts, ids of characters, and yes or no. */
export type Entered = Readonly<Record<string, string | readonly string[] | boolean>>;

/** Trims the texts that were entered. */
export const trimTexts = (entered: Entered): Entered =>
  Object.fromEntries(
    Object.entries(entered).map(([name, value]) => [name, typeof value === "string" ? value.trim() : value]),
  );

export interface EditorField {
  name: string;
  label: string;
  /** A line of text by default. `boxes` and `sheets` choose among the cast. */
  as?: "area" | "date" | "time" | "number" | "choice" | "boxes" | "sheets" | "tick";
  /** For texts. */
  limit?: number;
  placeholder?: string;
  /** The options: each value with its label. */
  choices?: ReadonlyMap<string, string>;
  note?: string;
  /** Whether the field is shown, depending on what the others hold. */
  isShown?(entered: Entered): boolean;
}

export interface EntryEditor {
  title: string;
  /** The label of the save button. */
  save: string;
  fields: readonly EditorField[];
  /** The stored entry, or the initial values of a new one. */
  entry: Fields;
  /** The entry as it is stored now. Another tab may have changed or removed it. */
  now?(): Fields | undefined;
  people: People;
  /** Adjusts other fields to what was just entered. */
  adjust?(entered: Entered): Entered;
  /** Choices that can't be made now, as `name.value`. */
  disabledChoices?(entered: Entered): readonly string[];
  /** Saves the entry. Returns what is wrong, with the name of the field, or null when the entry was saved. */
  submit(entered: Entered): { text: string; field?: string } | null;
}

/** Edits one entry of a list in a dialog. The scenario changes only when the dialog's button is pressed. */
export function editEntry(id: string, editor: EntryEditor): void {
  const { title, fields, people, adjust = (entered) => entered } = editor;
  const scenario = currentScenarioId(accountStore);
  // What was typed and not saved is there when the same editor opens again, even after a reload.
  const unfinished = typedText(["entry", scenario, title, id].join("."));
  const left = parseJson(unfinished.read());
  const given = initialValues(editor);
  let entered = adjust({ ...given, ...(isRecord(left) && (left as Entered)) });
  const { element, close } = openDialog({
    label: title,
    className: "entry-editor",
    body: html`<h2>${title}</h2>${closeCross()}
      <form novalidate>${fields.map((field) => fieldMarkup(field, entered, people))}
        <div class="entry-save"><p class="step-fault" id="entry-fault" role="alert" hidden></p>
          <button type="submit" class="button wide">${editor.save}</button></div></form>`,
  });
  const form = partOf<HTMLFormElement>(element, "form");
  const fault = partOf(form, "#entry-fault");

  function enter(name: string, value: Entered[string]): void {
    const adjusted = adjust({ ...entered, [name]: value });
    for (const [other, now] of Object.entries(adjusted)) {
      const select = form.querySelector<HTMLSelectElement>(`select[name="${other}"]`);
      if (select && select.value !== now) chooseOption(select, String(now));
    }
    entered = adjusted;
    const typed = Object.entries(entered).filter(([field, now]) => !sameJson(now, given[field]));
    if (unfinished.keep(JSON.stringify(Object.fromEntries(typed)))) markFieldsSaved(form);
    updateFields();
  }

  /**
   * Saves only the fields that were changed here. If the same text was changed in another tab too, the member is told
   * instead.
   */
  function submitChanges(): { text: string; field?: string } | null {
    const stored = editor.now?.();
    const now = stored ? initialValues({ ...editor, entry: stored }) : given;
    const both = fields.find(({ name }) => {
      const [before, mine, theirs] = [given[name], entered[name], now[name]];
      return typeof mine === "string" && before !== mine && before !== theirs && mine !== theirs;
    });
    return both ? { text: changedElsewhere(both), field: both.name } : editor.submit(rebase(given, entered, now));
  }

  function updateFields(): void {
    for (const { name, isShown } of fields) {
      if (isShown) partOf(form, `[data-entry="${name}"]`).hidden = !isShown(entered);
    }
    const closed = editor.disabledChoices?.(entered) ?? [];
    for (const select of form.querySelectorAll("select")) {
      for (const option of select.options) option.disabled = closed.includes(`${select.name}.${option.value}`);
    }
  }

  for (const { name, label, as } of fields) {
    if (as !== "sheets") continue;
    const selected = entered[name];
    const place = partOf(form, `[data-entry="${name}"]`);
    sheetField(place, {
      people,
      label,
      selected: Array.isArray(selected) ? selected : [],
      changed: (ids) => enter(name, ids),
    });
  }
  onEntry(form, new AbortController().signal, (field) => {
    const { as } = fields.find(({ name }) => name === field.name) ?? {};
    const ticked = Array.from(form.querySelectorAll<HTMLInputElement>(`[name="${field.name}"]:checked`));
    if (as === "boxes")
      enter(
        field.name,
        ticked.map(({ value }) => value),
      );
    else enter(field.name, as === "tick" ? ticked.length > 0 : field.value);
  });
  form.addEventListener("submit", (event) => {
    event.preventDefault();
    const isElsewhere = scenario !== "" && scenario !== currentScenarioId(accountStore);
    const found = isElsewhere ? { text: ELSEWHERE, field: "" } : submitChanges();
    if (found) {
      const field = found.field && form.querySelector<HTMLElement>(`[name="${found.field}"]`);
      showFault(field || form, fault, found.text);
      if (field) field.focus();
      return;
    }
    unfinished.keep("");
    close();
  });
  updateFields();
}

const ELSEWHERE =
  "Another scenario is now open. Close this and resume yours from My Drafts. What you wrote won’t be lost.";

const changedElsewhere = ({ label }: EditorField): string =>
  `“${label.replace(" *", "")}” was changed in another tab after you opened this. Close this and open it again to save your version. What you wrote won’t be lost.`;

/** The fields' initial values. Only the cast has boxes, so a character who has left it is no longer ticked. */
const initialValues = ({ fields, entry, people }: EntryEditor): Entered =>
  Object.fromEntries(
    fields.map(({ name, as }) => {
      const value = entry[name];
      if (as === "tick") return [name, value === true];
      if (as === "sheets") return [name, idsIn(value)];
      return [name, as === "boxes" ? idsIn(value).filter((id) => people.cast.includes(id)) : looseTextOf(value)];
    }),
  );

function fieldMarkup(field: EditorField, entered: Entered, people: People): Markup {
  const { name, label, as, note } = field;
  if (as === "sheets") return html`<div class="step-field" data-entry="${name}"></div>`;
  const id = `entry-${name}`;
  const noteLine = note && html`<p class="step-hint">${note}</p>`;
  if (as === "tick") {
    return html`<label class="entry-tick" data-entry="${name}">
      <input type="checkbox" name="${name}" ${attributes({ checked: entered[name] === true })}> ${label}
    </label>`;
  }
  if (as === "boxes") {
    const ticked = entered[name];
    const isTicked = (person: string) => Array.isArray(ticked) && ticked.includes(person);
    return html`<fieldset class="entry-boxes" data-entry="${name}">
      <legend>${label}</legend>
      ${people.cast.map(
        (person) =>
          html`<label class="entry-tick">
            <input type="checkbox" name="${name}" value="${person}" ${attributes({ checked: isTicked(person) })}>
            ${" "}
            <bdi>${people.label(person)}</bdi>
          </label>`,
      )}
      ${noteLine}
    </fieldset>`;
  }
  return html`<div class="step-field" data-entry="${name}">
    <label for="${id}">${label}</label>
    ${control(field, id, String(entered[name] ?? ""))}
    ${noteLine}
  </div>`;
}

function control({ name, as, limit, placeholder, choices }: EditorField, id: string, value: string): Markup {
  if (as === "choice") {
    const isUnknown = value !== "" && !choices?.has(value);
    const options = [...(choices ?? []), ...(isUnknown ? [[value, value] as const] : [])];
    return html`<select id="${id}" name="${name}">${options.map(
      ([each, words]) => html`<option value="${each}" ${attributes({ selected: each === value })}>${words}</option>`,
    )}</select>`;
  }
  const given = attributes({ id, name, placeholder, maxlength: limit && Math.max(limit, value.length) });
  if (as === "area") return html`<textarea rows="3" ${given}>${value}</textarea>`;
  const number = attributes(as === "number" ? { min: 1, step: 1, inputmode: "numeric" } : { autocomplete: "off" });
  return html`<input type="${as ?? "text"}" value="${value}" ${given} ${number}>`;
}
