import { sameJson } from "../../kit/json";
import { nameOf } from "../../kit/name-of";
import { type Fields, isRecord, parseJson, recordOf, textOf, textsOf, wordOf } from "../../kit/read";
import { areRows } from "../../kit/rebase";

/**
 * What was changed here without a connection may have been changed elsewhere as well. Then the newer words stand, and the
 * member's own wait among what is typed, by their places in the story, until they have been asked.
 */
export const AT_ODDS = "at odds";

/** The member's texts in whose place others stand by now that nobody could write again. */
export function textsAtOdds(base: unknown, mine: unknown, theirs: unknown, path: readonly string[] = []): Found {
  if (sameJson(base, mine) || sameJson(base, theirs) || sameJson(mine, theirs)) return {};
  if (typeof mine === "string") {
    const isLost = hasWords(theirs) && textOf(theirs).trim() !== mine.trim();
    return isLost ? { [JSON.stringify(path)]: mine } : {};
  }
  const [was, own, now] = [partsOf(base), partsOf(mine), partsOf(theirs)];
  const each = Object.keys(own).map((name) => textsAtOdds(was[name], own[name], now[name], [...path, name]));
  return Object.assign({}, ...each);
}
type Found = Record<string, string>;

/** All else is a choice, a number or an address. Not every language has spaces. */
const hasWords = (value: unknown): boolean => /\p{L}\S*\s+\S|\P{ASCII}/u.test(textOf(value));

/** A list's rows by their ids. */
const partsOf = (value: unknown): Fields =>
  areRows(value) ? Object.fromEntries(value.map((row) => [wordOf(row.id), row])) : recordOf(value);

/** A persona is found by its id alone, since another may be played by now. */
const within = (story: object, path: readonly string[]): unknown =>
  path.reduce<unknown>((value, name) => (recordOf(value).id === name ? value : partsOf(value)[name]), story);

export const textAt = (story: object, place: string): string => textOf(within(story, textsOf(parseJson(place))));

/** What the member would call it: the entry, if it stands in one, and its field. */
export function nameOfPlace(story: object, place: string): string {
  const path = textsOf(parseJson(place));
  const holders = path.slice(1).map((_, at) => recordOf(within(story, path.slice(0, at + 1))));
  const entry = holders.map(({ title, name }) => textOf(title) || textOf(name)).findLast(Boolean);
  return [entry, nameOf(path.at(-1) ?? "")].filter(Boolean).join(" · ");
}

/** False when the story has no place for it, since what would hold it has gone or isn't there yet. */
export function putText(story: object, place: string, text: string): boolean {
  const path = textsOf(parseJson(place));
  const holder = within(story, path.slice(0, -1));
  const name = path.at(-1);
  if (!isRecord(holder) || name === undefined) return false;
  holder[name] = text;
  return true;
}
