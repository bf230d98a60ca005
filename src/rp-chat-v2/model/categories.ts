import { BIBLE_KEYS, BIBLE_TITLES, type BibleKey } from "../../service/world-bible";

/**
 * The titles in the order of the stored lists: the place of a category is also its key in `bible` of the story's state.
 */
export const BIBLE: readonly string[] = BIBLE_KEYS.map((key) => BIBLE_TITLES[key]);

/** Code calls a category by its key: `data.bible[placeOf("locations")]`, `navigate(bibleRoute("locations"))`. */
export const placeOf = (key: BibleKey): number => BIBLE_KEYS.indexOf(key);
export const bibleRoute = (key: BibleKey): string => `bible/${placeOf(key)}`;
