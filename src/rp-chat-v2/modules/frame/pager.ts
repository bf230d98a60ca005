import { attributes, html, type Markup } from "../../../kit/html";
import type { Page } from "./paginate";

export interface PagerLook {
  className: string;
  /** The attributes by which the module recognises a button that leads to this page. */
  control(page: number): Parameters<typeof attributes>[0];
  /** How many buttons there are at most, around the current page. Without this, every page has one. */
  maxButtons?: number;
}

/** Says which rows of how many are shown. Nothing for an empty list, which has a text of its own. */
export const rowsShown = ({ first, last, total }: Page<unknown>, all: string): Markup | false =>
  total > 0 && html`<p>Showing ${first}–${last} of ${all}</p>`;

/** Buttons for the previous page, for each page and for the next one. Nothing if there is only one page. */
export const pager = (
  { page, pages }: Page<unknown>,
  { className, control, maxButtons = pages }: PagerLook,
): Markup | false =>
  pages > 1 &&
  html`<nav class="module-pager ${className}" aria-label="Pages">
    <span class="muted">Page ${page} / ${pages}</span>
    ${pageButton(page - 1, "‹", "Previous page", page === 1, control)}
    <span class="module-pages">
      ${pagesToShow(page, pages, maxButtons).map(
        (each) =>
          html`<button type="button" class="btn" data-key="page-${each}"
            ${attributes({ ...control(each), "aria-current": each === page && "page" })}>${each}</button>`,
      )}
    </span>
    ${pageButton(page + 1, "›", "Next page", page === pages, control)}
  </nav>`;

function pagesToShow(page: number, pages: number, count: number): number[] {
  const first = Math.max(1, Math.min(page - (count - 1) / 2, pages - count + 1));
  return Array.from({ length: Math.min(count, pages) }, (_, at) => first + at);
}

/** By line of pages: the button that was last scrolled into sight. After that, the member may scroll the line. */
const scrolledTo = new WeakMap<Element, Element>();

/**
 * Many pages are in a line that scrolls sideways. This scrolls only that line: `scrollIntoView` would move the whole
 * page as well.
 */
export function showCurrentPage(root: Element): void {
  for (const strip of root.querySelectorAll(".module-pages")) {
    const current = strip.querySelector("[aria-current]");
    if (!current || scrolledTo.get(strip) === current || strip.clientWidth === 0) continue;
    const [place, room] = [current.getBoundingClientRect(), strip.getBoundingClientRect()];
    strip.scrollLeft += place.left + place.width / 2 - room.left - room.width / 2;
    scrolledTo.set(strip, current);
  }
}

const pageButton = (
  to: number,
  sign: string,
  label: string,
  disabled: boolean,
  control: PagerLook["control"],
): Markup =>
  html`<button type="button" class="btn" data-key="${label}"
    ${attributes({ ...control(to), "aria-label": label, disabled })}>${sign}</button>`;
