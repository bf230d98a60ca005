/*
 * Chooses and orders the favourites for the list from the page's items and the state of its
 * controls, without reading the page or the device itself.
 */
import { compareTexts } from "../../kit/compare-texts";
import { foldText } from "../../kit/fold";
import type { FavouriteItem } from "./favourite-items";
import type { FavouriteDetails } from "./favourites";

export interface FavouritesView {
  /** "character", or anything else for the stories. */
  kind: string;
  /**
   * As it was typed. It is folded here, in the same way as the texts it is compared with.
   */
  search: string;
  byName: boolean;
  withNotes: boolean;
  withTags: boolean;
}

/** The favourites that the page lists, either by name or with the last starred first. */
export function favouritesToShow(
  items: readonly FavouriteItem[],
  detailsOf: (key: string) => FavouriteDetails,
  { kind, search, byName, withNotes, withTags }: FavouritesView,
): FavouriteItem[] {
  const wanted = foldText(search);
  const shown = items.filter((item) => {
    if ((item.kind === "character") !== (kind === "character")) return false;
    if (!foldText([item.title, item.subtitle, ...item.tags].join(" ")).includes(wanted)) return false;
    if (!withNotes && !withTags) return true;
    const { note, tags } = detailsOf(item.key);
    // A note of nothing but spaces counts as none. With both filters on, a favourite needs a note
    // and a tag.
    return (!withNotes || note.trim() !== "") && (!withTags || tags.length > 0);
  });
  // Both methods reorder in place, but on the array that `filter` made, so the caller's items keep
  // their order.
  return byName ? shown.sort((one, other) => compareTexts(one.title, other.title)) : shown.reverse();
}
