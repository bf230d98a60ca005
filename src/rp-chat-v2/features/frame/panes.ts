import "./panes.css";
import { html, type Markup } from "../../../kit/html";

interface Panes {
  /** Stands over both, and belongs to the list. */
  top?: Markup;
  list: Markup;
  detail: Markup;
  /** Which of the two a narrow screen shows. */
  showsDetail: boolean;
  className?: string;
}

/** A list, and beside it what was chosen there; one at a time where there is no room for both. */
export const panes = ({ top, list, detail, showsDetail, className }: Panes): Markup =>
  html`<div class="module-panes ${showsDetail && "shows-detail"} ${className}">
    ${top && html`<div class="module-panes-top" data-key="top">${top}</div>`}<div class="module-list-pane" data-key="list">${list}</div><div class="module-detail-pane" data-key="detail">${detail}</div></div>`;

/** As wide as `panes.css` says. */
export const hasOnePane = (): boolean => matchMedia("(width <= 50rem)").matches;
