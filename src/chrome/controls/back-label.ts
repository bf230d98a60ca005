/**
 * Whether a control says that it leads back: the whole words, so that "Background" and "Back up" stay what they are.
 */
export const saysBack = (label: string): boolean =>
  /^(back|back to\b.*|go back\b.*|previous|previous step|prev)$/is.test(wordsOf(label));

/** Whether it says no more than that: an arrow tells the same. */
export const saysOnlyBack = (label: string): boolean =>
  /^(back|go back|previous|previous step|prev)$/i.test(wordsOf(label));

/** Without the arrow or the pencil that some draw before them. */
export const wordsOf = (label: string): string => label.replace(/^[^\p{L}]+/u, "").trim();
