import { attributes, html, type Markup } from "../kit/html";
import type { Attributes } from "./ui-components";

interface SearchBox {
  value: string;
  placeholder: string;
  /** The field's name for screen readers. */
  label: string;
  /** The attributes by which the screen finds the field. */
  control: Attributes;
  className?: string;
}

/** A field to search a list. */
export const searchBox = ({ value, placeholder, label, control, className = "" }: SearchBox): Markup =>
  html`<label class="${`search-box ${className}`.trim()}">
    <input type="search" ${attributes({ ...control, value, placeholder, "aria-label": label })} autocomplete="off"
      enterkeyhint="search">
  </label>`;
