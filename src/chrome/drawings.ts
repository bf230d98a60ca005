import { html, type Markup } from "../kit/html";

/** Line drawings on a square of 32 units, in the colour of the text around them. */
const LINES = {
  bell: "M16 4a8 8 0 0 0-8 8c0 7-2.5 9-2.5 9h21S24 19 24 12a8 8 0 0 0-8-8zM13 25.5a3.2 3.2 0 0 0 6 0",
  book: "M16 11.5c-3-2.4-7-3.2-11-2.7v16.4c4-.5 8 .3 11 2.8 3-2.5 7-3.3 11-2.8V8.8c-4-.5-8 .3-11 2.7zM16 11.5V28M16 1.8c.4 1.9 1 2.5 2.8 2.9-1.8.4-2.4 1-2.8 2.9-.4-1.9-1-2.5-2.8-2.9 1.8-.4 2.4-1 2.8-2.9z",
  bubble: "M7 6h18a3 3 0 0 1 3 3v10a3 3 0 0 1-3 3H14.5L8 27.5V22H7a3 3 0 0 1-3-3V9a3 3 0 0 1 3-3zM10 12h12M10 16.5h8",
  gear: "M16 11.5a4.5 4.5 0 1 0 0 9 4.5 4.5 0 0 0 0-9zM13.8 4h4.4l.8 3.6 2.3 1.3 3.5-1.1 2.2 3.8-2.7 2.5v2.8l2.7 2.5-2.2 3.8-3.5-1.1-2.3 1.3-.8 3.6h-4.4l-.8-3.6-2.3-1.3-3.5 1.1L5 19.4l2.7-2.5v-2.8L5 11.6l2.2-3.8 3.5 1.1L13 7.6z",
  heart: "M16 27S5 20.5 5 12.5A6 6 0 0 1 16 9a6 6 0 0 1 11 3.5C27 20.5 16 27 16 27z",
  info: "M16 4a12 12 0 1 0 0 24 12 12 0 0 0 0-24zM16 15v7M16 10.3h.01",
  logout: "M13 5H7v22h6M13 16h14M21.5 10.5 27 16l-5.5 5.5",
  megaphone: "M5 13v6h4l14 6V7L9 13zM10 19.5l2 7h3.5M26.5 13a4.5 4.5 0 0 1 0 6",
  mention: "M16 11.5a4.5 4.5 0 1 0 0 9 4.5 4.5 0 0 0 0-9zM20.5 11.5V18a3.5 3.5 0 0 0 7 0v-2a11.5 11.5 0 1 0-5 9.5",
  people:
    "M12 6.5a4.5 4.5 0 1 0 0 9 4.5 4.5 0 0 0 0-9zM4 26c.8-5 4-7 8-7s7.2 2 8 7M20.5 7a4.4 4.4 0 0 1 0 8.3M23.5 19.5c2.7 1 4 3.2 4.5 6.5",
  person:
    "M16 4a12 12 0 1 0 0 24 12 12 0 0 0 0-24zM16 9.5a4 4 0 1 0 0 8 4 4 0 0 0 0-8zM8.7 25c1.3-3.3 4-4.7 7.3-4.7s6 1.4 7.3 4.7",
  star: "M16 4.5l3.5 7.3 8 1-5.9 5.5 1.5 7.9-7.1-3.9-7.1 3.9 1.5-7.9-5.9-5.5 8-1z",
} as const;

export type Drawing = keyof typeof LINES;

export const drawing = (name: Drawing, className = ""): Markup =>
  html`<svg class="${className}" viewBox="0 0 32 32" width="24" height="24" fill="none" stroke="currentColor"
    stroke-width="2.2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true"><path d="${LINES[name]}"/></svg>`;
