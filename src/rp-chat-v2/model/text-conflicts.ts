import { sameJson } from "../../kit/json";
import { labelFromKey } from "../../kit/label-from-key";
import { type Fields, isRecord, looseTextOf, parseJson, recordOf, textOf, textsOf } from "../../kit/read";
import { areRows, isLeftEmpty, type Row } from "../../kit/rebase";
import { hasGeneratedId } from "./rows";
import type { ConnectedRpModel } from "./types";

/**
 * Conflicts: the member has changed a text that another device has changed, too, for example while this one had no
 * connection.
 *
 * The other device's text, which is saved already, stays in the story. The member's own text waits with the texts that
 * they have typed but not saved (`formDrafts`), until they choose between the two. `page/ask-about-conflicts.ts` asks
 * them: `questionsIn` lists the questions, `putMine` and `dropMine` carry out the answer.
 *
 * Each text waits under its place, the path that leads to it in the story, as JSON: `["memories","m1","text"]`.
 *
 * Only prose is worth a question. A choice or a number is quickly made again, so there this device's value wins.
 */

/** The name under which the texts wait in `formDrafts`. */
export const CONFLICTS_DRAFT = "at odds";

/**
 * The member's texts that would replace a newer text from another device, by their places. `base` is the story as the
 * member last saw it, `mine` as they have changed it since, and `theirs` as it is stored now.
 */
export function findTextConflicts(
  base: unknown,
  mine: unknown,
  theirs: unknown,
  path: readonly string[] = [],
): TextConflicts {
  if (sameJson(base, mine) || sameJson(base, theirs) || sameJson(mine, theirs) || isLeftEmpty(base, mine)) return {};
  // Some records leave out a text that the member has emptied.
  if (typeof (mine ?? base) === "string") {
    const isLost = isProse(theirs) && textOf(theirs).trim() !== textOf(mine).trim();
    return isLost ? { [JSON.stringify(path)]: textOf(mine) } : {};
  }
  const [was, own, now] = [partsOf(base), partsOf(mine), partsOf(theirs)];
  const names = Object.keys(isRecord(mine) ? { ...was, ...own } : own);
  const each = names.map((name) =>
    findTextConflicts(was[name], own[name], now[name], [...path, placeOf(name, now[name])]),
  );
  return Object.assign({}, ...each);
}
type TextConflicts = Record<string, string>;

/**
 * Whether the value is prose rather than a choice, a number or an address. Prose has several words, or letters of a
 * script that may do without spaces.
 */
export const isProse = (value: unknown): boolean => /\p{L}\S*\s+\S|\P{ASCII}/u.test(textOf(value));

/** Both texts, or the longer one where it contains the other. */
export function bothTexts(one: string, other: string): string {
  if (one.includes(other)) return one;
  return other.includes(one) ? other : `${one}\n\n${other}`;
}

/** The fields of a record, or the rows of a list by their ids. */
const partsOf = (value: unknown): Fields =>
  areRows(value) ? Object.fromEntries(value.map((row) => [looseTextOf(row.id), row])) : recordOf(value);

/**
 * A row that was stored without an id has one made of its position, which can be a different one on the next page. So
 * its title is part of its place as well.
 */
const placeOf = (id: string, row: unknown): string =>
  hasGeneratedId({ id }) && isRecord(row) ? `${id} ${titleOf(row)}` : id;

const titleOf = ({ title, name }: Fields): string => textOf(title) || textOf(name);

/** The name that members see for an entry. A relationship has those of its two people. */
export const nameOfEntry = (row: Fields): string => titleOf(row) || textsOf([row.aName, row.bName]).join(" ↔ ");

function rowAt(rows: readonly Row[], place: string): Row | undefined {
  const [id = "", ...called] = place.split(" ");
  if (!hasGeneratedId({ id })) return rows.find((row) => looseTextOf(row.id) === place);
  const isAt = (row: Row) => row.id === id;
  const isNamed = (row: Row) => called.length > 0 && hasGeneratedId(row) && titleOf(row) === called.join(" ");
  return rows.find((row) => isAt(row) && isNamed(row)) ?? rows.find(isNamed) ?? rows.find(isAt);
}

const within = (story: object, path: readonly string[]): unknown =>
  path.reduce<unknown>((value, name) => (areRows(value) ? rowAt(value, name) : recordOf(value)[name]), story);

/** An earlier version kept what is written about a persona under `persona`. */
function pathOf(place: string): string[] {
  const [first = "", ...others] = textsOf(parseJson(place));
  return [first === "persona" ? "personaDetails" : first, ...others];
}

export const textAt = (story: object, place: string): string => textOf(within(story, pathOf(place)));

/**
 * The texts that an earlier page has left, under the places that this page uses. Entries without an id are found by
 * their titles here, and by their positions from now on, so that the member can rename them.
 */
export function relocateConflicts(story: object, waiting: TextConflicts): TextConflicts {
  const found: TextConflicts = {};
  for (const [place, text] of Object.entries(waiting)) {
    const path = pathOf(place).map((name, at, names) => {
      const list = within(story, names.slice(0, at));
      const row = areRows(list) ? rowAt(list, name) : undefined;
      return row ? placeOf(looseTextOf(row.id), row) : name;
    });
    found[JSON.stringify(path)] = bothTexts(found[JSON.stringify(path)] ?? "", text);
  }
  return found;
}

/** The name that members see for a place: the title of the entry, if the text is part of one, and the field. */
export function nameOfPlace(story: object, place: string): string {
  const path = pathOf(place);
  const persona = recordOf(recordOf(story).persona);
  const holders = path.slice(1).map((_, at) => recordOf(within(story, path.slice(0, at + 1))));
  if (persona.id === path[1]) holders.push(persona);
  const entry = holders.map(nameOfEntry).findLast(Boolean);
  return [entry, labelFromKey(path.at(-1) ?? "")].filter(Boolean).join(" · ");
}

/** Returns false if the story has no such place, because the entry was deleted or doesn't exist yet. */
export function putText(story: object, place: string, text: string): boolean {
  const path = pathOf(place);
  const holder = within(story, path.slice(0, -1));
  const name = path.at(-1);
  if (!isRecord(holder) || name === undefined) return false;
  holder[name] = text;
  return true;
}

type Story = Pick<ConnectedRpModel, "data" | "change" | "persist">;

/** A choice that the member has to make: their own text, or the one that the story has in these places now. */
export interface Question {
  mine: string;
  now: string;
  places: string[];
}

/** Some entries have the same text in two fields, such as `text` and `description`. It is asked about once. */
export function questionsIn(data: Story["data"]): Question[] {
  const questions = new Map<string, Question>();
  for (const [place, mine] of Object.entries(data.formDrafts[CONFLICTS_DRAFT] ?? {})) {
    const now = textAt(data, place);
    const name = JSON.stringify([mine, now]);
    questions.set(name, { mine, now, places: [...(questions.get(name)?.places ?? []), place] });
  }
  return [...questions.values()];
}

/**
 * Saves the member's own text, which they have chosen. If another device has changed the story's text once more, that
 * one stays and the member's goes on waiting, to be asked about again: then this returns nothing.
 */
export async function putMine(
  model: Story,
  places: readonly string[],
  mine: string,
): Promise<"saved" | "later" | undefined> {
  const outcome = await model.change((data) => {
    if (!places.every((place) => putText(data, place, mine))) {
      throw new Error("This is no longer in the story. What you wrote has been kept.");
    }
  });
  const appliedPlaces = places.filter((place) => textAt(model.data, place) === mine);
  dropMine(model, appliedPlaces);
  return appliedPlaces.length === places.length ? outcome : undefined;
}

/** Drops the texts that wait for these places. */
export function dropMine(model: Story, places: readonly string[]): void {
  const { formDrafts } = model.data;
  const others = Object.entries(formDrafts[CONFLICTS_DRAFT] ?? {}).filter(([place]) => !places.includes(place));
  if (others.length > 0) formDrafts[CONFLICTS_DRAFT] = Object.fromEntries(others);
  else delete formDrafts[CONFLICTS_DRAFT];
  model.persist();
}
