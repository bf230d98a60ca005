/** The words by which others find a scenario. */
export const MOST_TAGS = 12;
export const LONGEST_TAG = 36;

/** The tag without the `#` that some members type before it. */
export const typedTag = (typed: string): string => typed.trim().replace(/^#+/, "");

export const hasTag = (tags: readonly string[], tag: string): boolean =>
  tags.some((each) => each.toLowerCase() === tag.toLowerCase());
