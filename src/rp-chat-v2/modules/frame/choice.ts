import { attributes, html, type Markup } from "../../../kit/html";

export type Choices = readonly (readonly [value: string, label: string])[];

/** Choices whose values are also their labels. */
export const choicesOf = (words: readonly string[]): Choices => words.map((word) => [word, word]);

interface Choice {
  /** The name by which the module knows the list. */
  field: string;
  label: string;
  chosen: string;
  choices: Choices;
  id?: string;
  className?: string;
  /** For a list whose choices make clear what it is about. */
  hidesLabel?: boolean;
  /** The attribute that holds the field's name. */
  nameAttribute?: string;
}

/** A select among `.module-filters`, with its label beside it. */
export const choice = ({
  field,
  label,
  chosen,
  choices,
  id,
  className,
  hidesLabel,
  nameAttribute = "data-field",
}: Choice): Markup =>
  html`<label class="${className}" data-key="${field}">
    <span class="${hidesLabel && "visually-hidden"}">${label}</span>
    <select ${attributes({ [nameAttribute]: field, id })}>
      ${options(choices.some(([value]) => value === chosen) ? choices : [...choices, [chosen, GONE]], chosen)}
    </select>
  </label>`;

/**
 * Shown when a list is filtered by a tag or a person that is no longer in the story. Without this choice, the list
 * would seem to be unfiltered.
 */
const GONE = "No longer available";

export const options = (choices: Choices, chosen: string): Markup =>
  html`${choices.map(
    ([value, text]) => html`<option ${attributes({ value, selected: value === chosen })}>${text}</option>`,
  )}`;
