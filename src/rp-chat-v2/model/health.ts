import type { RpHealth, TurnKind } from "./types";

/** The names that the service and the health reports have for each kind of turn. */
export const OPERATIONS = {
  user: "send",
  regenerate: "reroll",
  ai: "continue",
} as const satisfies Record<TurnKind, string>;

/** For a page without health reports. */
export const withoutReports: RpHealth = { turn: (_operation, work) => work(), draft: (work) => work() };
