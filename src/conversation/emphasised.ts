import { html, type Markup } from "../kit/html";

/**
 * What stands between single asterisks is emphasised, in a text that keeps its lines. The emphasis may go on in the next
 * one, but not in the next paragraph. Between digits they are nothing but asterisks: 2*3*4.
 */
export const emphasised = (text: string): Markup =>
  html`${text.split(EMPHASIS).map((run, at) => (at % 2 === 1 ? html`<em>${run.slice(1, -1)}</em>` : run))}`;

const EMPHASIS = /(?<!\d(?=\*[^*]*\*\d))(\*(?=[^\s*])(?:[^*\n]|\n(?!\s*\n))*[^\s*]\*)/;
