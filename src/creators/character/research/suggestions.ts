import { valueAt } from "../../../kit/field-paths";
import type { Fields } from "../../../kit/read";
import type { Fact, Reference, WantedCharacter } from "../../../service/research";
import { isPrivate } from "../../shared/person-sheet";
import { isFilled } from "../../shared/same-words";
import { asText } from "../../shared/value-kinds";
import { isMinor } from "./record";
import { draftPath } from "./scope";

/** What research has found, while the member decides about it. */
export interface Review {
  facts: readonly Fact[];
  references: readonly Reference[];
  /** The name and source that the research was for. */
  about: WantedCharacter;
  /** A sample, not research. */
  isSample: boolean;
  ticked: ReadonlySet<string>;
  /** Whether the member allows suggestions to replace their own text. Each replacement still needs its own tick. */
  mayReplace: boolean;
  /** The character's own values, as last shown beside the suggestions. */
  seen: ReadonlyMap<string, string>;
}

export const textOfFact = (value: unknown): string => asText(value, ", ");

/** The character's value of a fact, as text. Empty when nothing is written yet. */
export function writtenIn(character: Fields, fact: string): string {
  const value = valueAt(character, draftPath(fact));
  return isFilled(value) ? textOfFact(value) : "";
}

/** Leaves out empty values, and ages below 18: characters are adults, whatever a source says. */
export const suggestable = (facts: readonly Fact[]): Fact[] =>
  facts.filter(({ fact, value }) => isFilled(value) && !isMinor({ path: fact, value }));

/** Whether a suggestion for an empty field is ticked from the start: it has a source, and isn't private. */
const isPlain = ({ fact, sources }: Fact, isSample: boolean): boolean =>
  !isPrivate(fact, "unticked") && (isSample || sources.length > 0);

export function beginReview(
  found: Pick<Review, "facts" | "references" | "about" | "isSample">,
  character: Fields,
): Review {
  const review = { ...found, seen: seenIn(found.facts, character), ticked: new Set<string>(), mayReplace: false };
  return withPlainTicked(review);
}

/** Ticks the plain suggestions for all empty fields. */
export const withPlainTicked = (review: Review): Review => ({
  ...review,
  ticked: new Set([
    ...review.ticked,
    ...review.facts
      .filter((each) => !review.seen.get(each.fact) && isPlain(each, review.isSample))
      .map(({ fact }) => fact),
  ]),
});

/** Compares the suggestions with the character as it is now, and unticks fields that the member has changed since. */
export function withLatestValues(review: Review, character: Fields): Review {
  const seen = seenIn(review.facts, character);
  return {
    ...review,
    seen,
    ticked: new Set([...review.ticked].filter((fact) => !seen.get(fact) || seen.get(fact) === review.seen.get(fact))),
  };
}

/** Unticks all replacements, whether the permission was given or taken back: each needs its own tick. */
export const withPermission = (review: Review, mayReplace: boolean): Review => ({
  ...review,
  mayReplace,
  ticked: new Set([...review.ticked].filter((fact) => !review.seen.get(fact))),
});

export function withTick({ ticked, ...review }: Review, fact: string, isTicked: boolean): Review {
  const others = [...ticked].filter((each) => each !== fact);
  return { ...review, ticked: new Set(isTicked ? [...others, fact] : others) };
}

const seenIn = (facts: readonly Fact[], character: Fields): Map<string, string> =>
  new Map(facts.map(({ fact }) => [fact, writtenIn(character, fact)]));
