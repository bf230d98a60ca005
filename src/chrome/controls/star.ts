import { attributes, html, type Markup } from "../../kit/html";
import { STAR } from "../drawings";
import "./star.css";

interface StarLook {
  label: string;
  pressed: boolean;
  className?: string;
  id?: string;
}

/** The button that makes something a favourite. Its star is filled if it is one. */
export const favouriteStar = ({ label, pressed, className = "", id }: StarLook): Markup => html`<button type="button"
  class="${`icon-button app-favourite-star ${className}`.trim()}"
  ${attributes({ id, "aria-pressed": String(pressed), "aria-label": label })}>${STAR}</button>`;
