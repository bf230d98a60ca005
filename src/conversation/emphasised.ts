import { html, type Markup } from "../kit/html";

/**
 * What stands between single asterisks is emphasised, in a text that keeps its lines. The emphasis may go on in
 * the next one, but not in the next paragraph. Within words and numbers they are nothing but asterisks: 2*3*4,
 * d*mn this t*me.
 */
export const emphasised = (text: string): Markup =>
  html`${text.split(EMPHASIS).map((run, at) => (at % 2 === 1 ? html`<em>${run.slice(1, -1)}</em>` : run))}`;

/** Letters that have a small and a large form: scripts without spaces between their words have none. */
const EMPHASIS = /(?<![\p{LC}\p{N}](?=\*[^*]*\*[\p{LC}\p{N}]))(\*(?=[^\s*])(?:[^*\n]|\n(?!\s*\n))*[^\s*]\*)/u;
