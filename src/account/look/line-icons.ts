/*
 * Draws the line icons of the account screens as inline SVG. Each drawing holds only the inner
 * shapes, and `lineIcon` wraps them in a shared frame that sets size and stroke.
 */
import { html, type Markup } from "../../kit/html";

/**
 * Coordinates must fit the frame's box of 24 by 24 units, or the shape is cut off.
 */
const DRAWINGS = {
  envelope: html`<rect x="3" y="5" width="18" height="14" rx="3"/><path d="m4 8 8 5.5L20 8"/>`,
  lock: html`<rect x="5" y="10.5" width="14" height="9.5" rx="2.5"/><path d="M8 10.5V8a4 4 0 0 1 8 0v2.5M12 14.5v2"/>`,
  person: html`<circle cx="12" cy="8" r="3.75"/><path d="M4.75 20c.8-3.6 3.6-5.5 7.25-5.5s6.45 1.9 7.25 5.5"/>`,
  at: html`<circle cx="12" cy="12" r="3.5"/><path d="M15.5 8.5v4.75a2.6 2.6 0 0 0 5.2 0V12a8.7 8.7 0 1 0-3.4 6.9"/>`,
  globe: html`<circle cx="12" cy="12" r="8.75"/><path d="M3.5 12h17M12 3.25c2.6 2.5 3.75 5.4 3.75 8.75S14.6 18.25 12 20.75C9.4 18.25 8.25 15.35 8.25 12S9.4 5.75 12 3.25"/>`,
  calendar: html`<rect x="3.5" y="5" width="17" height="15.5" rx="3"/><path d="M3.5 10h17M8 3v4M16 3v4"/>`,
  eye: html`<path d="M2.5 12S6 5.5 12 5.5 21.5 12 21.5 12 18 18.5 12 18.5 2.5 12 2.5 12z"/><circle cx="12" cy="12" r="3"/>`,
  chevron: html`<path d="m6.5 9.5 5.5 5.5 5.5-5.5"/>`,
  back: html`<path d="M14.5 5.5 8 12l6.5 6.5"/>`,
} as const;

/**
 * Follows the keys above, so a new drawing can be used by name at once and a misspelt name fails
 * type checking.
 */
export type LineIcon = keyof typeof DRAWINGS;

/**
 * The stroke takes the text colour around it. Screen readers skip the icon, so a button that holds
 * nothing else needs its own label.
 */
export const lineIcon = (name: LineIcon): Markup =>
  html`<svg class="line-icon" viewBox="0 0 24 24" width="24" height="24" fill="none" stroke="currentColor"
    stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${DRAWINGS[name]}</svg>`;
