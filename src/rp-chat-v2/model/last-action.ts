import { holdsMessage } from "./turns";
import type { RpTurn, TurnKind } from "./types";

/** What failed last, and what Retry repeats. */
export type LastAction =
  | { does: "reply"; kind: TurnKind; content: string }
  | { does: "choose"; id: string }
  | { does: "edit"; messageId: string; content: string }
  | { does: "delete"; messageId: string };

/**
 * The story may have gone on elsewhere since. Then there is no such reply left to choose or message to delete, and an
 * edit would take back what has been told behind it.
 */
export function isStillPossible(action: LastAction, turns: readonly RpTurn[]): boolean {
  if (action.does === "reply") return true;
  if (action.does === "delete") return holdsMessage(turns, action.messageId);
  const latest = turns.slice(-1);
  if (action.does === "edit") return holdsMessage(latest, action.messageId);
  return latest.some(({ variants }) => variants.some(({ id }) => id === action.id));
}
