import type { RpHealth, TurnKind } from "./types";

/** How a turn is called where it is sent and watched. */
export const OPERATIONS = {
  user: "send",
  regenerate: "reroll",
  ai: "continue",
} as const satisfies Record<TurnKind, string>;

/** For a story whose page has nobody who watches. */
export const unwatched: RpHealth = { turn: (_operation, work) => work(), draft: (work) => work() };
