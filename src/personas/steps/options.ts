import { html, type Markup } from "../../kit/html";

/** An option of a select. A plain text is both value and label. */
export type Choice = string | { value: string; label: string };

const choicesFrom = (labels: Record<string, string>): Choice[] =>
  Object.entries(labels).map(([value, label]) => ({ value, label }));

export const ROLES = choicesFrom({
  self_insert: "Self-insert",
  original_character: "Original character",
  protagonist: "Protagonist",
  companion: "Companion",
  other: "Other",
});

export const GENDERS = choicesFrom({
  female: "Female",
  male: "Male",
  nonbinary: "Non-binary",
  other: "Other",
  prefer_not_to_say: "Prefer not to say",
});

/** The label of a stored choice, or its own text when it isn't an option. */
export const labelOf = (choices: readonly Choice[], value: string): string =>
  choices.map(entryOf).find((entry) => entry.value === value)?.label ?? value;

export const optionsMarkup = (first: string, choices: readonly Choice[]): Markup =>
  html`<option value="">${first}</option>${choices
    .map(entryOf)
    .map(({ value, label }) => html`<option value="${value}">${label}</option>`)}`;

const entryOf = (choice: Choice) => (typeof choice === "string" ? { value: choice, label: choice } : choice);
