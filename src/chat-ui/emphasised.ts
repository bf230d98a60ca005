import { html, type Markup } from "../kit/html";

/**
 * Emphasises text between single asterisks. The emphasis may continue on the next line, but not in the next paragraph.
 * Asterisks within words and numbers stay as they are: 2*3*4, d*mn this t*me.
 */
export const emphasise = (text: string): Markup =>
  html`${text.split(EMPHASIS).map((run, at) => (at % 2 === 1 ? html`<em>${run.slice(1, -1)}</em>` : run))}`;

/**
 * `\p{LC}` stands for letters with an upper and a lower case. Scripts without spaces between their words have no such
 * letters, so there an emphasis may begin right after a letter.
 */
const EMPHASIS = /(?<![\p{LC}\p{N}](?=\*[^*]*\*[\p{LC}\p{N}]))(\*(?=[^\s*])(?:[^*\n]|\n(?!\s*\n))*[^\s*]\*)/u;
