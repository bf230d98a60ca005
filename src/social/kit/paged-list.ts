import "./paged-list.css";
import { contentOf, elementOf, html, type Markup } from "../../kit/html";
import type { Page } from "../records";
import { button } from "./controls";
import { onPress } from "./press";
import { errorState, fill, load } from "./states";

export interface PagedList<Item> {
  ask(cursor: string | null): Promise<Page<Item>>;
  row(item: Item): Markup;
  /** Shown when the first page has nothing to show. */
  none: Markup;
  /** Leaves out items that may not be shown. */
  keep?(items: readonly Item[]): readonly Item[];
  more?: string;
  /**
   * Whether an error replaces the list when its next page can't be loaded. Otherwise the list stays, with the button to
   * try again.
   */
  errorReplacesList?: boolean;
}

/** A list that is loaded page by page. Of two lists for the same place, only the later one is shown. */
export async function pagedList<Item>(place: HTMLElement, list: PagedList<Item>): Promise<void> {
  const { ask, row, none, keep = (items) => items, more = "Load more", errorReplacesList = false } = list;
  let cursor: string | null = null;
  let isEmpty = true;

  async function nextPage(rows: HTMLElement): Promise<void> {
    const { items, nextCursor } = await ask(cursor);
    const isFirst = cursor === null;
    cursor = nextCursor;
    const button = rows.querySelector(":scope > .social-more");
    const hadFocus = button?.contains(document.activeElement);
    button?.remove();
    const shown = keep(items);
    // Removes the text that said that there is nothing.
    if (shown.length > 0 && isEmpty) {
      rows.replaceChildren();
      isEmpty = false;
    }
    const added = contentOf(isFirst && shown.length === 0 ? none : html`${shown.map(row)}`);
    const first = added.firstElementChild;
    rows.append(added);
    if (nextCursor) rows.append(contentOf(moreButton(more)));
    // For keyboard users, the focus moves to the first new item.
    if (hadFocus) (first ?? rows.lastElementChild)?.querySelector<HTMLElement>("a, button")?.focus();
  }

  await load(place, async () => {
    cursor = null;
    isEmpty = true;
    const rows = elementOf(html`<div class="social-list"></div>`);
    onPress(rows, {
      async "next-page"() {
        try {
          await nextPage(rows);
        } catch (failure) {
          if (!errorReplacesList) throw failure;
          fill(
            place,
            errorState(failure, () => pagedList(place, list)),
          );
        }
      },
    });
    await nextPage(rows);
    return rows;
  });
}

const moreButton = (label: string): Markup =>
  html`<div class="social-more">${button(label, { action: "next-page" })}</div>`;
