import { attributes, html, type Markup } from "../../../kit/html";
import type { Page } from "./pages";

export interface PagerLook {
  className: string;
  /** The attributes by which the module knows a button that leads to this page. */
  control(page: number): Parameters<typeof attributes>[0];
}

/** Which rows of how many are shown; nothing above an empty list, which says so itself. */
export const rowsShown = ({ first, last, total }: Page<unknown>, all: string): Markup | false =>
  total > 0 && html`<p>Showing ${first}–${last} of ${all}</p>`;

/** So many pages have a button: those around the one that is shown. */
const MOST = 7;

/** Previous, the pages, next; nothing where everything stands on one page. */
export const pager = ({ page, pages }: Page<unknown>, { className, control }: PagerLook): Markup | false =>
  pages > 1 &&
  html`<nav class="module-pager ${className}" aria-label="Pages"><span class="muted">Page ${page} / ${pages}</span>
    ${turn(page - 1, "‹", "Previous page", page === 1, control)}
    ${around(page, pages).map(
      (each) =>
        html`<button type="button" class="btn" data-key="page-${each}" ${attributes({
          ...control(each),
          "aria-current": each === page && "page",
        })}>${each}</button>`,
    )}
    ${turn(page + 1, "›", "Next page", page === pages, control)}</nav>`;

function around(page: number, pages: number): number[] {
  const first = Math.max(1, Math.min(page - (MOST - 1) / 2, pages - MOST + 1));
  return Array.from({ length: Math.min(MOST, pages) }, (_, at) => first + at);
}

const turn = (to: number, sign: string, label: string, disabled: boolean, control: PagerLook["control"]): Markup =>
  html`<button type="button" class="btn" data-key="${label}" ${attributes({ ...control(to), "aria-label": label, disabled })}>${sign}</button>`;
