import { BIBLE_KEYS, BIBLE_TITLES, type BibleKey } from "../../service/world-bible";

/** The titles of the World Bible's categories. A category's position here is also its key in `data.bible`. */
export const BIBLE: readonly string[] = BIBLE_KEYS.map((key) => BIBLE_TITLES[key]);

/** Write `data.bible[categoryIndex("locations")]` and `navigate(bibleRoute("locations"))` rather than a number. */
export const categoryIndex = (key: BibleKey): number => BIBLE_KEYS.indexOf(key);
export const bibleRoute = (key: BibleKey): string => `bible/${categoryIndex(key)}`;
