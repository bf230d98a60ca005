import { sameJson } from "../../kit/json";
import { nameOf } from "../../kit/name-of";
import { type Fields, isRecord, parseJson, recordOf, textOf, textsOf, wordOf } from "../../kit/read";
import { areRows, isLeftEmpty, type Row } from "../../kit/rebase";
import { isByPlace } from "./rows";
import type { ConnectedRpModel } from "./types";

/**
 * What was changed here without a connection may have been changed elsewhere as well. Then the newer words stand, and
 * the member's own wait among what is typed, by their places in the story, until they have been asked.
 */
export const AT_ODDS = "at odds";

/** The member's texts that would take the place of newer prose from elsewhere, each by its path in the story. */
export function textsAtOdds(base: unknown, mine: unknown, theirs: unknown, path: readonly string[] = []): Found {
  if (sameJson(base, mine) || sameJson(base, theirs) || sameJson(mine, theirs) || isLeftEmpty(base, mine)) return {};
  // In some records an emptied text is missing.
  if (typeof (mine ?? base) === "string") {
    const isLost = hasWords(theirs) && textOf(theirs).trim() !== textOf(mine).trim();
    return isLost ? { [JSON.stringify(path)]: textOf(mine) } : {};
  }
  const [was, own, now] = [partsOf(base), partsOf(mine), partsOf(theirs)];
  const names = Object.keys(isRecord(mine) ? { ...was, ...own } : own);
  const each = names.map((name) => textsAtOdds(was[name], own[name], now[name], [...path, placeOf(name, now[name])]));
  return Object.assign({}, ...each);
}
type Found = Record<string, string>;

/**
 * Whether the value is prose, and not a choice, a number or an address: several words, or a script that may have no
 * spaces.
 */
export const hasWords = (value: unknown): boolean => /\p{L}\S*\s+\S|\P{ASCII}/u.test(textOf(value));

/** Both texts, or the longer one where it contains the other. */
export function bothTexts(one: string, other: string): string {
  if (one.includes(other)) return one;
  return other.includes(one) ? other : `${one}\n\n${other}`;
}

/** A list's rows by their ids. */
const partsOf = (value: unknown): Fields =>
  areRows(value) ? Object.fromEntries(value.map((row) => [wordOf(row.id), row])) : recordOf(value);

/** Each page numbers the rows that came without an id by itself, so the title tells which row is meant. */
const placeOf = (id: string, row: unknown): string =>
  isByPlace({ id }) && isRecord(row) ? `${id} ${titleOf(row)}` : id;

const titleOf = ({ title, name }: Fields): string => textOf(title) || textOf(name);

function rowAt(rows: readonly Row[], place: string): Row | undefined {
  const [id = "", ...called] = place.split(" ");
  if (!isByPlace({ id })) return rows.find((row) => wordOf(row.id) === place);
  const isAt = (row: Row) => row.id === id;
  const isNamed = (row: Row) => called.length > 0 && isByPlace(row) && titleOf(row) === called.join(" ");
  return rows.find((row) => isAt(row) && isNamed(row)) ?? rows.find(isNamed) ?? rows.find(isAt);
}

const within = (story: object, path: readonly string[]): unknown =>
  path.reduce<unknown>((value, name) => (areRows(value) ? rowAt(value, name) : recordOf(value)[name]), story);

/** An earlier version kept the words about a persona under another name. */
function pathOf(place: string): string[] {
  const [first = "", ...others] = textsOf(parseJson(place));
  return [first === "persona" ? "personaDetails" : first, ...others];
}

export const textAt = (story: object, place: string): string => textOf(within(story, pathOf(place)));

/** Words that an earlier page has left, by the places that this one knows: from now on an entry may be renamed. */
export function waitingHere(story: object, waiting: Found): Found {
  const found: Found = {};
  for (const [place, text] of Object.entries(waiting)) {
    const path = pathOf(place).map((name, at, names) => {
      const row = recordOf(within(story, names.slice(0, at + 1)));
      return placeOf(wordOf(row.id) || name, row);
    });
    found[JSON.stringify(path)] = bothTexts(found[JSON.stringify(path)] ?? "", text);
  }
  return found;
}

/** What the member would call it: the entry, if it stands in one, and its field. */
export function nameOfPlace(story: object, place: string): string {
  const path = pathOf(place);
  const persona = recordOf(recordOf(story).persona);
  const holders = path.slice(1).map((_, at) => recordOf(within(story, path.slice(0, at + 1))));
  if (persona.id === path[1]) holders.push(persona);
  const pairOf = ({ aName, bName }: Fields) => textsOf([aName, bName]).join(" ↔ ");
  const entry = holders.map((each) => titleOf(each) || pairOf(each)).findLast(Boolean);
  return [entry, nameOf(path.at(-1) ?? "")].filter(Boolean).join(" · ");
}

/** False when the story has no place for it, since what would hold it has gone or isn't there yet. */
export function putText(story: object, place: string, text: string): boolean {
  const path = pathOf(place);
  const holder = within(story, path.slice(0, -1));
  const name = path.at(-1);
  if (!isRecord(holder) || name === undefined) return false;
  holder[name] = text;
  return true;
}

type Story = Pick<ConnectedRpModel, "data" | "change" | "persist">;

/** The member's words that wait for their choice, and what stands in their places now. */
export interface Question {
  mine: string;
  now: string;
  places: string[];
}

/** Some entries have the same text in two places, and are asked about once. */
export function questionsIn(data: Story["data"]): Question[] {
  const questions = new Map<string, Question>();
  for (const [place, mine] of Object.entries(data.formDrafts[AT_ODDS] ?? {})) {
    const now = textAt(data, place);
    const name = JSON.stringify([mine, now]);
    questions.set(name, { mine, now, places: [...(questions.get(name)?.places ?? []), place] });
  }
  return [...questions.values()];
}

/**
 * The member has chosen their own words. Where the save finds newer ones than they have seen, those stand, and theirs
 * go on waiting: then it answers nothing.
 */
export async function putMine(
  model: Story,
  places: readonly string[],
  mine: string,
): Promise<"saved" | "later" | undefined> {
  const outcome = await model.change((data) => {
    if (!places.every((place) => putText(data, place, mine))) {
      throw new Error("This is no longer in the story. Your words are kept.");
    }
  });
  const stand = places.filter((place) => textAt(model.data, place) === mine);
  dropMine(model, stand);
  return stand.length === places.length ? outcome : undefined;
}

/** Nothing waits for these places any more. */
export function dropMine(model: Story, places: readonly string[]): void {
  const { formDrafts } = model.data;
  const others = Object.entries(formDrafts[AT_ODDS] ?? {}).filter(([place]) => !places.includes(place));
  if (others.length > 0) formDrafts[AT_ODDS] = Object.fromEntries(others);
  else delete formDrafts[AT_ODDS];
  model.persist();
}
