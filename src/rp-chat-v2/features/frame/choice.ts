import { attributes, html, type Markup } from "../../../kit/html";

export type Choices = readonly (readonly [value: string, label: string])[];

/** Choices that are called what they are. */
export const sameWords = (words: readonly string[]): Choices => words.map((word) => [word, word]);

interface Choice {
  /** The module knows the list by it. */
  field: string;
  label: string;
  chosen: string;
  choices: Choices;
  id?: string;
  className?: string;
  /** What is chosen says enough by itself. */
  hidesLabel?: boolean;
  /** The attribute that holds the field's name. */
  named?: string;
}

/** A list among `.module-filters`, with its name beside what is chosen. */
export const choice = ({
  field,
  label,
  chosen,
  choices,
  id,
  className,
  hidesLabel,
  named = "data-field",
}: Choice): Markup =>
  html`<label class="${className}" data-key="${field}">
    <span class="${hidesLabel && "visually-hidden"}">${label}</span>
    <select ${attributes({ [named]: field, id })}>
      ${options(choices.some(([value]) => value === chosen) ? choices : [...choices, [chosen, GONE]], chosen)}
    </select>
  </label>`;

/**
 * The list is narrowed by a tag or a person that the story has no more. Without an entry of its own, it
 * would seem whole.
 */
const GONE = "No longer there";

export const options = (choices: Choices, chosen: string): Markup =>
  html`${choices.map(
    ([value, text]) => html`<option ${attributes({ value, selected: value === chosen })}>${text}</option>`,
  )}`;
