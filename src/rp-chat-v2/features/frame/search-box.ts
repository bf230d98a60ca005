import { type Attributes, icon } from "../../../conversation/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";

interface SearchBox {
  value: string;
  placeholder: string;
  /** What the field is called for those who hear it. */
  label: string;
  /** The attributes by which the module knows the field. */
  control: Attributes;
  className?: string;
}

/** The field with which a module's list is searched. */
export const searchBox = ({ value, placeholder, label, control, className = "" }: SearchBox): Markup =>
  html`<label class="${`search-box ${className}`.trim()}">
    ${icon("search")}
    <input type="search" ${attributes({ ...control, value, placeholder, "aria-label": label })} autocomplete="off"
      enterkeyhint="search">
  </label>`;
