import { fieldIcon } from "../../chrome/icons/field-icons";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { attributes, html, type Markup } from "../../kit/html";
import { PERSON_SHEET, type SheetGroup } from "./person-sheet";
import type { FormField } from "./record-form";

/** A fact, and the field that asks for it. */
export interface Row extends FormField {
  key: string;
  group: string;
  label: string;
  hint: string;
  /** The height of a text area; without it the field has one line. */
  rows?: number;
  wide?: boolean;
}

export interface Section {
  title: string;
  caption: string;
  rows: readonly Row[];
}

/** What a step says about a field. The label comes from the sheet, unless the step has its own. */
type FieldOptions = Pick<Row, "hint" | "rows" | "wide"> & Partial<Omit<Row, "path">>;

export const line = (hint: string, more: Partial<FieldOptions> = {}): FieldOptions => ({ hint, ...more });
export const wideLine = (hint: string, more: Partial<FieldOptions> = {}): FieldOptions => ({
  hint,
  wide: true,
  ...more,
});
export const area = (hint: string, more: Partial<FieldOptions> = {}): FieldOptions => ({
  hint,
  wide: true,
  rows: 2,
  ...more,
});
export const largeArea = (hint: string): FieldOptions => ({ hint, wide: true, rows: 5 });

export type GroupFields<Group extends SheetGroup> = Partial<Record<keyof (typeof PERSON_SHEET)[Group], FieldOptions>>;

/**
 * The rows of one group of the person sheet, for a record that keeps the sheet under `place`:
 *
 *   sheetRows("profile", "lore", { species: line("Human, elf…"), powers: area("What they can do…") }, { limit: 4000 })
 */
export const sheetRows = <Group extends SheetGroup>(
  place: string,
  group: Group,
  asked: GroupFields<Group>,
  all: Partial<FormField> = {},
): Row[] => {
  const labels: Record<string, string> = PERSON_SHEET[group];
  return Object.entries<FieldOptions | undefined>(asked).flatMap(([key, row]) =>
    row ? [{ ...all, key, group, path: `${place}.${group}.${key}`, label: labels[key] ?? key, ...row }] : [],
  );
};

/** How a step draws its fields. `prefix` begins their class names. */
export interface Form {
  prefix: string;
  id(row: Row): string;
  marks?(row: Row): Record<string, string | undefined>;
  /** A line below the field for what is wrong with it. */
  faults?: true;
  required?: string;
  /** A word beside the field's label. */
  tag?(row: Row): string;
}

function fieldMarkup(form: Form, row: Row): Markup {
  const { key, path, label, hint, rows, wide } = row;
  const id = form.id(row);
  const given = attributes({
    id,
    name: path,
    placeholder: hint,
    "data-field": key,
    ...(form.faults ? { "aria-describedby": `${id}-error` } : {}),
    ...form.marks?.(row),
    ...(form.required === key ? { "aria-required": "true" } : {}),
  });
  const place = `step-field ${form.prefix}-field${wide ? ` step-field-wide ${form.prefix}-field--wide` : ""}`;
  return html`<div class="${place}">
    <label for="${id}">
      ${fieldIcon(label)}
      ${label}
      ${form.required === key && html` <span class="step-required" aria-hidden="true">*</span>`}
      ${form.tag?.(row) && html` <span class="step-tag">${form.tag(row)}</span>`}
    </label>
    ${rows ? html`<textarea rows="${rows}" ${given}></textarea>` : html`<input type="text" autocomplete="off" ${given}>`}
    ${form.faults && html`<p class="step-fault" id="${id}-error" role="alert" hidden></p>`}
  </div>`;
}

export const fieldsMarkup = (form: Form, rows: readonly Row[]): Markup =>
  html`<div class="step-fields">${rows.map((each) => fieldMarkup(form, each))}</div>`;

export const sectionMarkup = (form: Form, { title, caption, rows }: Section): Markup =>
  html`<section class="step-section">
    <h3>${title}</h3>
    <p class="step-caption">${caption}</p>
    ${fieldsMarkup(form, rows)}
  </section>`;

/** The top of a card: a symbol, a word above the title, the title and a sentence. */
export interface CardHead {
  prefix: string;
  /** The endings of the class names of the head and its symbol, by which the icon passes find them. */
  head: string;
  symbol: string;
  icon: IconKey;
  eyebrow?: string | Markup;
  eyebrowClass?: string;
  title: string | Markup;
  titleId?: string;
  lead: string;
  /** Shown at the end of the head. */
  more?: Markup;
}

/** Puts a card's place, such as `01 / 03`, before its words. The persona creator hides it: its bar shows the step. */
export const withPlace = (place: string, words: string): Markup =>
  html`<span class="step-place">${place}</span>${words}`;

export const cardHead = (card: CardHead): Markup => html`<header class="step-card-head ${card.prefix}-${card.head}">
  <span class="step-symbol ${card.prefix}-${card.symbol}" aria-hidden="true">${icon(card.icon, true)}</span>
  <div>
    ${
      card.eyebrow && html`<p class="step-eyebrow ${card.eyebrowClass ?? `${card.prefix}-eyebrow`}">${card.eyebrow}</p>`
    }
    <h2 ${attributes({ id: card.titleId })}>${card.title}</h2>
    <p class="step-lead">${card.lead}</p>
  </div>
  ${card.more}
</header>`;

/** How much of a card is filled in, at the end of its head. */
export const filledCount = (card: string, total: number): Markup =>
  html`<p class="step-filled">
    <span data-count-for="${card}">0</span> / ${total}<span class="visually-hidden"> filled in</span>
  </p>`;

/** The closing sentence of a step. */
export const closingNote = (prefix: string, text: string, strong = ""): Markup =>
  html`<p class="step-closing ${prefix}-closing">${strong && html`<strong>${strong}</strong> `}${text}</p>`;
