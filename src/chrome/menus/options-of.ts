import { html, type Markup } from "../../kit/html";
import { optionText } from "./option-text";
import { holdsWord } from "./typed-word";

/** What the select is called: by its own label, or by those that belong to it. */
export function nameOf(select: HTMLSelectElement): string {
  const labels = Array.from(select.labels, (label) => labelText(label, select));
  return select.getAttribute("aria-label") || labels.join(" ").trim() || "Choose option";
}

/** A label around the select holds the options' texts too. */
function labelText(label: HTMLLabelElement, select: HTMLSelectElement): string {
  const text = label.textContent ?? "";
  return (label.contains(select) ? text.replace(select.textContent ?? "", "") : text).replace(/\s+/g, " ").trim();
}

/** An option without a value of its own means its text, so that text stays its value. */
export function cleanOption(option: HTMLOptionElement): void {
  const text = optionText(option.text);
  if (text === option.text) return;
  option.setAttribute("value", option.value);
  option.text = text;
}

/** The options as the list shows them: all, or those with a word that begins like the one searched for. */
export function drawnOptions(select: HTMLSelectElement, searched: string): Markup {
  const found = Array.from(select.options).filter(({ text }) => holdsWord(text, searched));
  if (found.length === 0 && searched) return html`<span class="select-none">Nothing found.</span>`;
  return html`${found.map(drawnOption)}`;
}

/** Arrows move among the options; Tab leaves the list, which closes behind it. */
const drawnOption = (option: HTMLOptionElement): Markup =>
  html`<button type="button" role="option" tabindex="-1" data-key="${option.index}"
    aria-selected="${String(option.selected)}" ${isDisabled(option) && "disabled"}>${option.text}</button>`;

const isDisabled = (option: HTMLOptionElement): boolean =>
  option.disabled || (option.parentElement instanceof HTMLOptGroupElement && option.parentElement.disabled);

/** Each option's text, empty where it can't be chosen. */
export const choosableTexts = (select: HTMLSelectElement): string[] =>
  Array.from(select.options, (option) => (isDisabled(option) ? "" : option.text));
