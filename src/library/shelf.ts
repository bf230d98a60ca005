import type { ContentItem } from "../backend/transport/records";
import { partner } from "../kit/publish";
import { rememberPictures } from "./scenario-pictures";

/** What a page has loaded of the library, and how it shows that. */
export interface Shelf {
  items: readonly ContentItem[];
  /** Without this, an empty shelf is one whose stories are on their way or could not come. */
  loaded: boolean;
  render(): void;
}

export const emptyShelf = (): Shelf => ({ items: [], loaded: false, render() {} });

/** The items that the member's filters let through, in the order asked for. */
export function filtered(items: readonly ContentItem[]): readonly ContentItem[] {
  const discovery = partner("RerozoraDiscovery");
  const state = partner("RerozoraDiscoveryState");
  return discovery && state ? discovery.apply(items, state) : items;
}

/** New items on the page: its cards, and what the filters have to offer. */
export function restock(shelf: Shelf, items: readonly ContentItem[]): void {
  shelf.items = items;
  shelf.loaded = true;
  rememberPictures(items);
  // The Filters panel draws the grid as well, once it offers what the new items have.
  const refresh = partner("RerozoraDiscoveryRefresh") ?? shelf.render;
  refresh();
}
