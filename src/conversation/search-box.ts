import { attributes, html, type Markup } from "../kit/html";
import { type Attributes, icon } from "./ui-components";

interface SearchBox {
  value: string;
  placeholder: string;
  /** What the field is called for those who hear it. */
  label: string;
  /** The attributes by which its screen knows the field. */
  control: Attributes;
  className?: string;
}

/** The field with which a list is searched. */
export const searchBox = ({ value, placeholder, label, control, className = "" }: SearchBox): Markup =>
  html`<label class="${`search-box ${className}`.trim()}">
    ${icon("search")}
    <input type="search" ${attributes({ ...control, value, placeholder, "aria-label": label })} autocomplete="off"
      enterkeyhint="search">
  </label>`;
