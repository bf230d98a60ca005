/*
 * Draws the rows and cards of the settings screens from the preferences record, and carries the
 * member's choices back into it. Data attributes connect the two directions: switches, lists and
 * sliders name their key in `data-preference`, while a group of buttons names it in `data-choices`
 * and each button holds its value in `data-value`. `storeChanges` listens on the container, so
 * controls drawn into it later work as well. Buttons are drawn without a mark, so `showChosen` has
 * to run after drawing and again when the record changes.
 */
import { pageAddress } from "../../../kit/address";
import { closestTo } from "../../../kit/closest-to";
import { attributes, html, type Markup } from "../../../kit/html";
import { markChosen } from "../../../kit/mark-chosen";
import { type Fields, numberOf, textOf } from "../../../kit/read";
import type { IconKey } from "../../icons/keys";
import { icon, rowArrow } from "../../icons/registry";
import type { Preference, PreferencesRecord } from "../record";

/** The names by which rows ask for an icon, each with its approved icon. */
const ROW_ICONS = {
  access: "accessibility",
  account: "account",
  audio: "settings_audio",
  bell: "notifications",
  book: "my_rps",
  brain: "vesk_continuity",
  cloud: "storage_data",
  globe: "settings_language",
  help: "help_support",
  info: "about",
  list: "compact_mode",
  palette: "settings_appearance",
  people: "social_messaging",
  shield: "privacy_safety",
  sliders: "preferences",
  sparkle: "reduce_motion",
  user: "profile",
} as const satisfies Record<string, IconKey>;
/**
 * Taken from the table, so a new name needs an entry there first.
 */
export type RowIcon = keyof typeof ROW_ICONS;

/**
 * The attribute holds the row's own name, not that of the drawing: "book" stays "book" there,
 * while the icon drawn is "my_rps".
 */
const rowIcon = (name: RowIcon): Markup =>
  html`<span class="setting-drawing" data-icon-name="${name}">${icon(ROW_ICONS[name], true)}</span>`;

export const settingsAddress = (view?: string): string => pageAddress("settings", { view });

/**
 * An empty caption leaves out its paragraph. `trim` removes the space that stays behind when there
 * is no extra class.
 */
export const card = (title: string, caption: string, body?: Markup, className = ""): Markup => html`
  <section class="${`preference-card ${className}`.trim()}">
    <h2>${title}</h2>
    ${caption && html`<p>${caption}</p>`}
    ${body}
  </section>
`;

export const linkRow = (title: string, caption: string, picture: RowIcon, address: string): Markup => html`
  <a class="settings-link" href="${address}">
    <span class="settings-link-icon">${rowIcon(picture)}</span>
    <span class="settings-link-copy"><h2>${title}</h2><p>${caption}</p></span>
    ${rowArrow()}
  </a>
`;

export const plainRow = (title: string, address: string): Markup =>
  html`<a class="settings-row" href="${address}"><span>${title}</span>${rowArrow()}</a>`;

/**
 * Only an exact true switches it on, so a missing value or the text "true" shows as off. The label
 * encloses the checkbox, so a click anywhere on the row switches it.
 */
export const toggleRow = (
  record: PreferencesRecord,
  key: Preference,
  name: string,
  caption: string,
  picture: RowIcon,
): Markup => html`
  <label class="preference-toggle">
    ${rowIcon(picture)}
    <span class="preference-toggle-copy"><strong>${name}</strong><small>${caption}</small></span>
    <input type="checkbox" role="switch" data-preference="${key}" ${attributes({ checked: record[key] === true })}>
    <i class="preference-track switch" aria-hidden="true"></i>
  </label>
`;

/** Values with their labels. */
export type Options = readonly (readonly [value: string, label: string])[];

/**
 * If the record holds none of the listed values, no option is marked and the browser shows the
 * first one. The record keeps its value until the member picks another.
 */
export const selectCard = (
  record: PreferencesRecord,
  key: Preference,
  name: string,
  options: Options,
  description = "",
): Markup =>
  card(
    name,
    description,
    html`<select class="settings-number" aria-label="${name}" data-preference="${key}">
      ${options.map(
        ([value, label]) =>
          html`<option value="${value}" ${attributes({ selected: record[key] === value })}>${label}</option>`,
      )}
    </select>`,
  );

/**
 * `otherwise` is the number to show when the record has none. A value of 35 appears three times:
 * as the slider's position, as `--value: 35%` for the style sheet and as the text "35%". The
 * `<output>` must come directly after the input, because `storeChanges` finds it as the next
 * sibling.
 */
export function rangeCard(
  record: PreferencesRecord,
  key: Preference,
  name: string,
  otherwise: number,
  description: string,
): Markup {
  const value = numberOf(record[key], otherwise);
  return card(
    name,
    description,
    html`<span class="preference-range">
      <input type="range" min="0" max="100" value="${value}" aria-label="${name}" data-preference="${key}"
        style="--value: ${value}%">
      <output>${value}%</output>
    </span>`,
  );
}

/** A row of buttons of which one is chosen. */
export const choiceRow = (key: Preference, className: string, options: Options): Markup => html`
  <div class="${className}" role="group" data-choices="${key}">
    ${options.map(
      ([value, label]) =>
        html`<button type="button" class="visual-choice" data-value="${value}">
          <span class="visual-choice-preview" aria-hidden="true"></span>
          ${label}
        </button>`,
    )}
  </div>
`;

/**
 * Here the second part of each option is a colour, not a label. The buttons have no text, so their
 * name is made from the value, such as "teal accent".
 */
export const accentRow = (swatches: Options): Markup => html`
  <div class="accent-choices" role="group" data-choices="accent">
    ${swatches.map(
      ([value, colour]) =>
        html`<button type="button" class="accent-choice" data-value="${value}" aria-label="${value} accent"
          style="--swatch: ${colour}"></button>`,
    )}
  </div>
`;

/** Makes every control in `content` store its value in the record, and save it, at each change. */
export function storeChanges(content: Element, record: Fields, save: () => boolean): void {
  content.addEventListener("input", ({ target }) => {
    // This event comes again and again during a drag, so it only updates what is shown. The value
    // is stored by the change event when the slider is released.
    if (!(target instanceof HTMLInputElement) || target.type !== "range") return;
    target.style.setProperty("--value", `${target.value}%`);
    if (target.nextElementSibling) target.nextElementSibling.textContent = `${target.value}%`;
  });
  content.addEventListener("change", ({ target }) => {
    if (!(target instanceof HTMLInputElement || target instanceof HTMLSelectElement)) return;
    const key = textOf(target.dataset.preference);
    // Controls without a key are passed over, such as the file input of a picture card, whose
    // change event also bubbles up.
    if (!key) return;
    // The record must be changed before `save`, which takes no value of its own.
    record[key] = chosenValue(target);
    save();
  });
  content.addEventListener("click", (event) => {
    // The click may land on the preview inside a button, so the button is looked for from there
    // upwards. Switches and lists don't match, and so aren't stored twice.
    const choice = closestTo(event, "[data-choices] button");
    const row = choice?.closest<HTMLElement>("[data-choices]");
    if (!choice || !row) return;
    record[textOf(row.dataset.choices)] = choice.dataset.value;
    save();
  });
}

/** Marks the chosen buttons. One choice may change another: a picture of one's own also sets the background style. */
export function showChosen(content: Element, record: Fields): void {
  for (const row of content.querySelectorAll<HTMLElement>("[data-choices]")) {
    // A value that no button has leaves the whole row unmarked.
    const chosen = record[textOf(row.dataset.choices)];
    markChosen(row.querySelectorAll("button"), (button) => button.dataset.value === chosen);
  }
}

/**
 * A checkbox gives its state, because its `value` is the same text whether it is on or off, and
 * `toggleRow` needs a real boolean. A slider gives a number, such as 35 for "35", and a list its
 * text.
 */
function chosenValue(control: HTMLInputElement | HTMLSelectElement): boolean | number | string {
  if (control.type === "checkbox") return (control as HTMLInputElement).checked;
  return control.type === "range" ? Number(control.value) : control.value;
}
