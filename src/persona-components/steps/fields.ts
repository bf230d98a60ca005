import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { attributes, html, type Markup } from "../../kit/html";

/** One row of a step's table: what the member sees, and how much room they get. */
export interface Field {
  key: string;
  label: string;
  placeholder: string;
  rows: 0 | 2 | 4 | 5;
  wide: boolean;
  limit?: number;
}

export interface Section {
  title: string;
  caption: string;
  fields: readonly Field[];
}

const field =
  (rows: Field["rows"], wide: boolean) =>
  (key: string, label: string, placeholder: string, limit?: number): Field => ({
    key,
    label,
    placeholder,
    rows,
    wide,
    ...(limit === undefined ? {} : { limit }),
  });

export const line = field(0, false);
export const wideLine = field(0, true);
export const area = field(2, true);
export const largeArea = field(5, true);

export const section = (title: string, caption: string, fields: readonly Field[]): Section => ({
  title,
  caption,
  fields,
});

/** How a step writes its fields: the prefix of its classes, and what every field is given besides. */
export interface Form {
  prefix: string;
  limit: number;
  id(field: Field): string;
  marks?(field: Field): Record<string, string | undefined>;
  /** A line below the field for what is wrong with it. */
  faults?: true;
  required?: string;
}

function fieldMarkup(form: Form, row: Field): Markup {
  const { key, label, placeholder, rows, wide, limit = form.limit } = row;
  const id = form.id(row);
  const given = attributes({
    id,
    placeholder,
    maxlength: limit,
    "data-field": key,
    ...(form.faults ? { "aria-describedby": `${id}-error` } : {}),
    ...form.marks?.(row),
    ...(form.required === key ? { "aria-required": "true" } : {}),
  });
  const place = `step-field ${form.prefix}-field${wide ? ` step-field-wide ${form.prefix}-field--wide` : ""}`;
  return html`<div class="${place}">
    <label for="${id}">${label}${form.required === key && html` <span class="step-required" aria-hidden="true">*</span>`}</label>
    ${rows ? html`<textarea rows="${rows}" ${given}></textarea>` : html`<input type="text" autocomplete="off" ${given}>`}
    ${form.faults && html`<p class="step-fault" id="${id}-error" role="alert" hidden></p>`}
  </div>`;
}

export const fieldsMarkup = (form: Form, fields: readonly Field[]): Markup =>
  html`<div class="step-fields">${fields.map((each) => fieldMarkup(form, each))}</div>`;

export const sectionMarkup = (form: Form, { title, caption, fields }: Section): Markup =>
  html`<section class="step-section"><h3>${title}</h3><p class="step-caption">${caption}</p>${fieldsMarkup(form, fields)}</section>`;

/** What stands at the top of a card: a symbol, a word above the title, the title and a sentence. */
export interface CardHead {
  prefix: string;
  /** The class ending of the head and of its symbol, by which the page's icon passes know them. */
  head: string;
  symbol: string;
  icon: IconKey;
  eyebrow: string;
  eyebrowClass?: string;
  title: string;
  titleId?: string;
  lead: string;
  /** Stands at the end of the head. */
  more?: Markup;
}

export const cardHead = (card: CardHead): Markup => html`<header class="step-card-head ${card.prefix}-${card.head}">
    <span class="step-symbol ${card.prefix}-${card.symbol}" aria-hidden="true">${icon(card.icon, true)}</span>
    <div><p class="step-eyebrow ${card.eyebrowClass ?? `${card.prefix}-eyebrow`}">${card.eyebrow}</p>
      <h2 ${attributes({ id: card.titleId })}>${card.title}</h2><p class="step-lead">${card.lead}</p></div>${card.more}
  </header>`;

/** The calm last words of a step. */
export const closingNote = (prefix: string, text: string, strong = ""): Markup =>
  html`<p class="step-closing ${prefix}-closing"><span aria-hidden="true">✦</span> <span>${strong && html`<strong>${strong}</strong> `}${text}</span></p>`;
