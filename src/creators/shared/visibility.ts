/** Members say how a creation may be shared some day. Until it is published, only they see it. */
export const visibilityNow = (chosen: string): string =>
  chosen === "Private" ? chosen : `Private for now, ${chosen} once published`;

export const PRIVATE_FOR_NOW = "Saved privately: only you see it until it is published. Your choice is kept for then.";
