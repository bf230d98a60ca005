export type CreationKind = "character" | "scenario";

/** The two ways to write: on one page, or step by step with everything there is. */
export type Method = "simple" | "advanced";

/** The first page of a character or scenario that is written in this way. */
export const firstPage = (kind: CreationKind, method: Method): string =>
  `creators/${kind}/${method === "simple" ? "simple" : "identity"}`;
