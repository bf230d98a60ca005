import { type Attributes, area, input, type SelectOption, savebar, select } from "../../chat-ui/ui-components";
import { html, type Markup, type MarkupValue } from "../../kit/html";
import { type Fields, looseTextOf } from "../../kit/read";

/**
 * A form is described as a table of its fields. `as` is a list of options, "area", or the type of an input. Fields in
 * an inner list are shown side by side where there is room.
 */
export interface FormField<Name extends string = string> {
  readonly name: Name;
  readonly label: string;
  readonly as?: "area" | "text" | "number" | "date" | "url" | readonly SelectOption[];
  readonly extra?: Attributes;
  /** Shown while the record has no value. */
  readonly otherwise?: string;
}
export type FormRows<Name extends string = string> = readonly (FormField<Name> | readonly FormField<Name>[])[];

export const fields = (rows: FormRows, values: Fields = {}): Markup =>
  html`${rows.map((row) =>
    "name" in row
      ? field(row, values)
      : html`<div class="field-columns">${row.map((each) => field(each, values))}</div>`,
  )}`;

function field({ name, label, as = "text", extra, otherwise = "" }: FormField, values: Fields): Markup {
  const value = looseTextOf(values[name]) || otherwise;
  if (as === "area") return area(name, label, value, extra);
  if (typeof as === "string") return input(name, label, value, as, extra);
  return select(name, label, withStored(as, value), value);
}

/**
 * A stored value that isn't among the options is added to them. Otherwise saving the form would silently replace it.
 */
const withStored = (options: readonly SelectOption[], value: string): readonly SelectOption[] =>
  !value || options.some((option) => typeof option === "object" || option === value) ? options : [value, ...options];

/** Groups fields that only make sense together. They are kept, saved and compared as one answer. */
export const fieldGroup = (label: string, body: Markup): Markup =>
  html`<fieldset class="one-answer" data-key="${label}">
    <legend class="visually-hidden">${label}</legend>
    ${body}
  </fieldset>`;

/** A form that the app saves. Its id says which tool writes it into the story. */
export const toolForm = (id: string, body: MarkupValue, save?: string): Markup =>
  html`<form id="${id}" class="tool-form">${body}${savebar(save)}</form>`;
