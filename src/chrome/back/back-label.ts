/** Whether a control says that it leads back: the whole words, so that "Background" and "Back up" stay what they are. */
export const saysBack = (label: string): boolean =>
  /^(back|back to\b.*|go back\b.*|previous|previous step|prev)$/is.test(label.replace(/^[^\p{L}]+/u, "").trim());
