/** The visibility that a member chooses applies once the creation is published. Until then, only they can see it. */
export const visibilityNow = (chosen: string): string =>
  chosen === "Private" ? chosen : `Private for now, ${chosen} once published`;

export const PRIVATE_FOR_NOW =
  "Saved privately: only you can see it until it’s published. Your choice will apply then.";
