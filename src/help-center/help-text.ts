import { html, type Markup } from "../kit/html";

/** Paragraphs stand apart by a blank line; a line break within one is a blank. */
export const paragraphs = (text: string): Markup =>
  html`${text.split(/\n\s*\n/).map((each) => html`<p>${withBold(each)}</p>`)}`;

/** A term between double asterisks is bold; every other sign stays as written. */
export const withBold = (text: string): Markup =>
  html`${text
    .split(/(\*\*[^*]+\*\*)/)
    .map((piece) => (/^\*\*.+\*\*$/s.test(piece) ? html`<strong>${piece.slice(2, -2)}</strong>` : piece))}`;
