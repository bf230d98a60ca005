import { oncePerTrait, tidy } from "../../creators/shared/traits";
import { listOf, wordOf } from "../../kit/read";

export const TAG_LIMIT = 8;
export const TAG_LENGTH = 24;

/** All of them: other devices and apps may have added more than this step shows. */
export const tagsFrom = (value: unknown): string[] => oncePerTrait(listOf(value).map((each) => wordOf(each)));

/** The same list when there is nothing to add or no room for it. */
export function addTag(tags: string[], typed: string): string[] {
  const tag = tidy(typed);
  const isHeld = tags.some((each) => each.toLowerCase() === tag.toLowerCase());
  return !tag || isHeld || tags.length >= TAG_LIMIT ? tags : [...tags, tag];
}
