import "./panes.css";
import { html, type Markup } from "../../../kit/html";

interface Panes {
  /** Stands over both, and belongs to the list. */
  top?: Markup;
  list: Markup;
  /** Without one, the list has the whole width. */
  detail: Markup | false;
  /** Which of the two a narrow screen shows. */
  showsDetail: boolean;
  className?: string;
}

/** A list, and beside it what was chosen there; one at a time where there is no room for both. */
export const panes = ({ top, list, detail, showsDetail, className }: Panes): Markup =>
  html`<div class="module-panes ${showsDetail && "shows-detail"} ${className}">
    ${top && html`<div class="module-panes-top" data-key="top">${top}</div>`}<div class="module-list-pane" data-key="list">${list}</div><div class="module-detail-pane" data-key="detail">${detail}</div></div>`;

/** Whether only one of the two has room, as `panes.css` says. */
export const hasOnePane = (): boolean => matchMedia("(width <= 50rem)").matches;

/** What was chosen is read from its top. `isAlone` is said where no app around the module scrolls to it. */
export function showDetailFromItsTop(element: HTMLElement, isAlone: boolean): void {
  element.querySelector(".module-detail-pane")?.scrollTo(0, 0);
  if (isAlone && hasOnePane()) element.scrollIntoView({ block: "start" });
}
