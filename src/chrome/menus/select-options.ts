import { html, type Markup } from "../../kit/html";
import { optionText } from "./option-text";
import { holdsWord } from "./typed-word";

/** The name of a select: its `aria-label`, or the text of its labels. */
export function nameOf(select: HTMLSelectElement): string {
  const labels = Array.from(select.labels, (label) => labelText(label, select));
  return select.getAttribute("aria-label") || labels.join(" ").trim() || "Choose option";
}

/** The text of a label around the select includes the options, which don't belong to the name. */
function labelText(label: HTMLLabelElement, select: HTMLSelectElement): string {
  const text = label.textContent ?? "";
  return (label.contains(select) ? text.replace(select.textContent ?? "", "") : text).replace(/\s+/g, " ").trim();
}

/** Removes markup from an option's text. If the option has no value of its own, the old text stays its value. */
export function cleanOption(option: HTMLOptionElement): void {
  const text = optionText(option.text);
  if (text === option.text) return;
  option.setAttribute("value", option.value);
  option.text = text;
}

/** The options that the list shows: all, or those with a word that begins with the searched text. */
export function optionsMarkup(select: HTMLSelectElement, searched: string): Markup {
  const found = Array.from(select.options).filter(({ text }) => holdsWord(text, searched));
  if (found.length === 0 && searched) return html`<span class="select-none">Nothing found.</span>`;
  return html`${found.map(optionMarkup)}`;
}

/** Arrow keys move between the options. Tab skips them and leaves the list, which then closes. */
const optionMarkup = (option: HTMLOptionElement): Markup =>
  html`<button type="button" role="option" tabindex="-1" data-key="${option.index}"
    aria-selected="${String(option.selected)}" ${isDisabled(option) && "disabled"}>${option.text}</button>`;

const isDisabled = (option: HTMLOptionElement): boolean =>
  option.disabled || (option.parentElement instanceof HTMLOptGroupElement && option.parentElement.disabled);

/** Each option's text, or an empty one if the option can't be chosen. */
export const choosableTexts = (select: HTMLSelectElement): string[] =>
  Array.from(select.options, (option) => (isDisabled(option) ? "" : option.text));
