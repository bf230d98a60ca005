export type CreationKind = "character" | "scenario";

/** The two ways to write: on one page, or step by step with everything there is. */
export type Method = "simple" | "advanced";

/** Where a character or a scenario begins when it is written so. */
export const firstPage = (kind: CreationKind, method: Method): string =>
  `creators/${kind}/${method === "simple" ? "simple" : "identity"}`;
