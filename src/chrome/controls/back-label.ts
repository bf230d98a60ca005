/** Whether a control's label says Back. Only whole words count, so "Background" and "Back up" don't. */
export const saysBack = (label: string): boolean =>
  /^(back|back to\b.*|go back\b.*|previous|previous step|prev)$/is.test(wordsOf(label));

/** Whether the label says nothing else, so that an arrow can replace it. */
export const saysOnlyBack = (label: string): boolean =>
  /^(back|go back|previous|previous step|prev)$/i.test(wordsOf(label));

/** The label without an arrow or a pencil before its words. */
export const wordsOf = (label: string): string => label.replace(/^[^\p{L}]+/u, "").trim();
