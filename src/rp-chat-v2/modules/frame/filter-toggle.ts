import { type Attributes, icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";

interface FilterToggle {
  /** The id of the `.module-filters`, which are `folded` while closed. */
  filters: string;
  isOpen: boolean;
  /** How many filters are set. */
  filterCount: number;
  /** The attributes by which the module recognises the button. */
  control?: Attributes;
}

/** On a phone, this button shows and hides the filters. */
export const filterToggle = ({
  filters,
  isOpen,
  filterCount,
  control = { "data-action": "filters" },
}: FilterToggle): Markup =>
  html`<button type="button" class="btn icon-button module-filter-toggle ${filterCount > 0 && "active"}" ${attributes({
    ...control,
    "aria-expanded": String(isOpen),
    "aria-controls": filters,
    "aria-label": filterCount > 0 ? `Filters, ${filterCount} chosen` : "Filters",
  })}>${icon("sliders")}</button>`;
