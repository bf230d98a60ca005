/** How many tags a scenario can have. Others find it by them. */
export const MAX_TAGS = 12;
export const MAX_TAG_LENGTH = 36;

/** The tag without the `#` that some members type before it. */
export const readTag = (typed: string): string => typed.trim().replace(/^#+/, "");

export const hasTag = (tags: readonly string[], tag: string): boolean =>
  tags.some((each) => each.toLowerCase() === tag.toLowerCase());
