import { accountStore } from "../../backend/account-store";
import { eachOf, recordOf, textOf, textsOf } from "../../kit/read";
import { changeJson, readJson, type Store } from "../../kit/storage";

/**
 * The member's stars, which are stored only on this device. A favourite is identified by its kind and title, so that
 * its star is shown on every page that has the same thing. Each change is made to the list as it is stored at that
 * moment, since another tab may have changed it.
 */
export type FavouriteKind = "character" | "rp" | "scenario";

export const FAVOURITES_KEY = "rerozora-favorites";
export const DETAILS_KEY = "rerozora-favorite-details";

export const NOTHING_STARRED = "No favorites yet. Tap a star on a character or RP to save it here.";

export const favouriteKey = (kind: FavouriteKind, title: string): string => `${kind}:${title.toLocaleLowerCase()}`;

/** In the order in which they were starred. */
export const favouriteKeys = (device: Store = accountStore): string[] => readJson(device, FAVOURITES_KEY, readKeys);

const readKeys = (value: unknown): string[] => [...new Set(Array.isArray(value) ? textsOf(value) : [])];

/** Returns false if the device had no room. Nothing has changed then. */
export const setFavourite = (key: string, isFavourite: boolean, device: Store = accountStore): boolean =>
  changeJson(device, FAVOURITES_KEY, readKeys, (keys) => {
    if (!isFavourite) return keys.filter((each) => each !== key);
    return keys.includes(key) ? keys : [...keys, key];
  }) !== null;

/**
 * The member's own note and tags for a favourite. They are kept when the star is removed, and come back with a new
 * star.
 */
export interface FavouriteDetails {
  note: string;
  tags: readonly string[];
}

const readDetails = (value: unknown): FavouriteDetails => {
  const { note, tags } = recordOf(value);
  return { note: textOf(note), tags: Array.isArray(tags) ? textsOf(tags) : [] };
};

/** Gives a favourite a new name. Its place in the list, its note and its tags stay the same. */
export function renameFavourite(from: string, to: string, device: Store = accountStore): boolean {
  const kept = changeJson(device, FAVOURITES_KEY, readKeys, (keys) => keys.map((each) => (each === from ? to : each)));
  if (kept === null) return false;
  changeJson(device, DETAILS_KEY, recordOf, (all) => {
    if (!Object.hasOwn(all, from) || Object.hasOwn(all, to)) return all;
    const { [from]: details, ...others } = all;
    return { ...others, [to]: details };
  });
  return true;
}

export function favouriteDetails(device: Store = accountStore): (key: string) => FavouriteDetails {
  const details = new Map(Object.entries(readJson(device, DETAILS_KEY, (value) => eachOf(value, readDetails))));
  return (key) => details.get(key) ?? readDetails(null);
}

/** Returns the changed details, or null if the device had no room for them. */
export function changeDetails(
  key: string,
  change: (details: FavouriteDetails) => FavouriteDetails,
  device: Store = accountStore,
): FavouriteDetails | null {
  const changed = changeJson(device, DETAILS_KEY, recordOf, (all) => {
    const own = Object.hasOwn(all, key) ? all[key] : null;
    return { ...all, [key]: { ...recordOf(own), ...change(readDetails(own)) } };
  });
  return changed && readDetails(changed[key]);
}

/** Adds a tag, unless the favourite has it already. Capitals make no difference. */
export const withTag =
  (typed: string) =>
  ({ note, tags }: FavouriteDetails): FavouriteDetails => {
    const tag = typed.trim();
    const isKnown = tags.some((each) => each.toLocaleLowerCase() === tag.toLocaleLowerCase());
    return { note, tags: tag === "" || isKnown ? tags : [...tags, tag] };
  };

export const withoutTag =
  (tag: string) =>
  ({ note, tags }: FavouriteDetails): FavouriteDetails => ({ note, tags: tags.filter((each) => each !== tag) });
