import type { IconKey } from "../../chrome/icons/keys";
import { attributes, html, type Markup } from "../../kit/html";
import { isPrivate } from "../shared/person-sheet";
import { cardHead, type Form, fieldsMarkup, type Row } from "../shared/step-cards";
import { factName } from "./fields";

/** A card of a step: some groups of the sheet, with how much of them is filled in. */
export interface SheetCard {
  id: string;
  icon: IconKey;
  eyebrow: string;
  title: string;
  lead: string;
  parts: readonly CardPart[];
  note?: string;
}

export interface CardPart {
  eyebrow?: string;
  title?: string;
  lead?: string;
  rows: readonly Row[];
  /** Shown instead of plain fields. */
  body?: Markup;
}

/** How a step draws the fields of the sheet. */
export const SHEET_FORM: Form = {
  prefix: "character",
  id: ({ group, key }) => `${group}-${key}`,
  tag: (row) => (isPrivate(factName(row), "tagged") ? "PRIVATE" : ""),
};

export function sheetCard({ parts, note, ...card }: SheetCard): Markup {
  const total = parts.reduce((sum, { rows }) => sum + rows.length, 0);
  return html`<section class="card step-card" ${attributes({ "aria-labelledby": card.id })}>
    ${sheetHead(card)}
    <p class="step-caption">
      ${total} optional fields · <span data-count-for="${card.id}">0</span> / ${total} completed
    </p>
    ${parts.map(
      ({ eyebrow, title, lead, rows, body }) =>
        html`<section class="step-section">
          ${eyebrow && html`<p class="step-eyebrow">${eyebrow}</p>`}
          ${title && html`<h3>${title}</h3>`}
          ${lead && html`<p class="step-caption">${lead}</p>`}
          ${body ?? fieldsMarkup(SHEET_FORM, rows)}
        </section>`,
    )}
    ${note && html`<p class="step-note">${note}</p>`}
  </section>`;
}

export const sheetHead = ({ id, ...head }: Omit<SheetCard, "parts" | "note"> & { more?: Markup }): Markup =>
  cardHead({ prefix: "character", head: "card-head", symbol: "badge", titleId: id, ...head });

/** The closing note of a step. It says what a character can never decide for the user. */
export const reminder = (name: string, strong: string, text: string): Markup =>
  html`<aside class="step-closing" aria-label="${name}">
    <span aria-hidden="true">♡</span> <strong>${strong}</strong> ${text}
  </aside>`;
