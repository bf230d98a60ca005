import { attributes, html, type Markup } from "../../kit/html";
import "./star.css";

interface StarLook {
  label: string;
  pressed: boolean;
  className?: string;
  id?: string;
}

/** The star of everything that can be a favourite: filled when it is one. */
export const favouriteStar = ({ label, pressed, className = "", id }: StarLook): Markup => html`<button type="button"
  class="${`app-favourite-star ${className}`.trim()}" ${attributes({ id, "aria-pressed": String(pressed), "aria-label": label })}>${STAR}</button>`;

export const STAR = html`<svg data-icon-name="star" data-favourite-star viewBox="0 0 24 24" aria-hidden="true">
  <path d="m12 3 2.8 5.7 6.2.9-4.5 4.4 1.1 6.2L12 17.3l-5.6 2.9 1.1-6.2L3 9.6l6.2-.9z"/></svg>`;
