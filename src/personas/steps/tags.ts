import { withoutExtraSpaces, withoutRepeatedTraits } from "../../creators/shared/traits";
import { listOf, looseTextOf } from "../../kit/read";

export const TAG_LIMIT = 8;
export const TAG_LENGTH = 24;

/** All tags. Other devices and apps may have added more than this step shows. */
export const tagsFrom = (value: unknown): string[] =>
  withoutRepeatedTraits(listOf(value).map((each) => looseTextOf(each)));

/** Returns the same list when the tag is empty or already there, or when the list is full. */
export function addTag(tags: string[], typed: string): string[] {
  const tag = withoutExtraSpaces(typed);
  const isHeld = tags.some((each) => each.toLowerCase() === tag.toLowerCase());
  return !tag || isHeld || tags.length >= TAG_LIMIT ? tags : [...tags, tag];
}
