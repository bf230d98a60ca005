import { valueAt } from "../../../kit/places";
import type { Fields } from "../../../kit/read";
import type { Fact, Reference, Wanted } from "../../../service/research";
import { isPrivate } from "../../shared/person-sheet";
import { isFilled } from "../../shared/same-words";
import { asText } from "../../shared/value-kinds";
import { isMinor } from "./record";
import { placeOf } from "./scope";

/** What research has found, while the member decides about it. */
export interface Review {
  facts: readonly Fact[];
  references: readonly Reference[];
  /** Whom it was asked for. */
  about: Wanted;
  /** A sample, not research. */
  isSample: boolean;
  ticked: ReadonlySet<string>;
  /** Whether what the member has written may be replaced, one by one. */
  mayReplace: boolean;
  /** What stood in the character when the member last saw it beside the suggestions. */
  seen: ReadonlyMap<string, string>;
}

export const textOfFact = (value: unknown): string => asText(value, ", ");

/** What the character has there, as a text; empty where nothing is written yet. */
export function writtenIn(character: Fields, fact: string): string {
  const value = valueAt(character, placeOf(fact));
  return isFilled(value) ? textOfFact(value) : "";
}

/** What can be suggested at all. Characters are adults, whatever a page says. */
export const suggestable = (facts: readonly Fact[]): Fact[] =>
  facts.filter(({ fact, value }) => isFilled(value) && !isMinor({ path: fact, value }));

/** What is filled in without asking once more: what is empty, no secret, and told by a source. */
const isPlain = ({ fact, sources }: Fact, isSample: boolean): boolean =>
  !isPrivate(fact, "unticked") && (isSample || sources.length > 0);

export function beginReview(
  found: Pick<Review, "facts" | "references" | "about" | "isSample">,
  character: Fields,
): Review {
  const review = { ...found, seen: seenIn(found.facts, character), ticked: new Set<string>(), mayReplace: false };
  return withPlainTicked(review);
}

/** Ticks all that needs no second thought. */
export const withPlainTicked = (review: Review): Review => ({
  ...review,
  ticked: new Set([
    ...review.ticked,
    ...review.facts
      .filter((each) => !review.seen.get(each.fact) && isPlain(each, review.isSample))
      .map(({ fact }) => fact),
  ]),
});

/**
 * The review beside the character as it is now. What was written since counts as the member's own, and isn't ticked.
 */
export function besideLatest(review: Review, character: Fields): Review {
  const seen = seenIn(review.facts, character);
  return {
    ...review,
    seen,
    ticked: new Set([...review.ticked].filter((fact) => !seen.get(fact) || seen.get(fact) === review.seen.get(fact))),
  };
}

/** Each replacement is ticked by itself, after the permission and again after its return. */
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
