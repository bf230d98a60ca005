import { html, type Markup } from "../kit/html";

/** Paragraphs are separated by a blank line. A single line break counts as a space. */
export const paragraphs = (text: string): Markup =>
  html`${text.split(/\n\s*\n/).map((each) => html`<p>${withBold(each)}</p>`)}`;

/** Text between double asterisks becomes bold. Everything else stays as written. */
export const withBold = (text: string): Markup =>
  html`${text
    .split(/(\*\*[^*]+\*\*)/)
    .map((piece) => (/^\*\*.+\*\*$/s.test(piece) ? html`<strong>${piece.slice(2, -2)}</strong>` : piece))}`;
