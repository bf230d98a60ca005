import { html, type Markup } from "../kit/html";

/** Line drawings on a square of 32 units, in the colour of the text around them. */
const LINES = {
  logout: "M13 5H7v22h6M13 16h14M21.5 10.5 27 16l-5.5 5.5",
  megaphone: "M5 13v6h4l14 6V7L9 13zM10 19.5l2 7h3.5M26.5 13a4.5 4.5 0 0 1 0 6",
  person:
    "M16 4a12 12 0 1 0 0 24 12 12 0 0 0 0-24zM16 9.5a4 4 0 1 0 0 8 4 4 0 0 0 0-8zM8.7 25c1.3-3.3 4-4.7 7.3-4.7s6 1.4 7.3 4.7",
} as const;

export const drawing = (name: keyof typeof LINES): Markup =>
  html`<svg viewBox="0 0 32 32" width="24" height="24" fill="none" stroke="currentColor" stroke-width="2.2"
    stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="${LINES[name]}"/></svg>`;

/** The star of favourites. */
export const STAR = html`<svg data-icon-name="star" data-favourite-star viewBox="0 0 24 24" aria-hidden="true">
  <path d="m12 3 2.8 5.7 6.2.9-4.5 4.4 1.1 6.2L12 17.3l-5.6 2.9 1.1-6.2L3 9.6l6.2-.9z"/></svg>`;
