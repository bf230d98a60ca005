import { sameJson } from "../../kit/json";
import { type LatestTurnIds, latestTurnIds } from "./attempts";
import { holdsMessage } from "./turns";
import type { RpTurn, TurnKind } from "./types";

/** The action that failed last. Retry repeats it. */
export type LastAction = { does: "reply"; kind: TurnKind; content: string } | MessageChange;

/**
 * A change of messages that are in the story already. `latestSeen` is the latest turn that the member saw when they
 * confirmed the deletion.
 */
export type MessageChange =
  | { does: "choose"; id: string }
  | { does: "edit"; messageId: string; content: string }
  | { does: "delete"; messageId: string; latestSeen: LatestTurnIds };

/**
 * Whether a change that failed can be repeated in the story as it is now.
 *
 * - `open`: yes.
 * - `done`: the story has the change already.
 * - `past`: the story has gone on elsewhere. The change would remove the newer turns, and the member hasn't agreed to
 *   that.
 */
export function retryStatus(change: MessageChange, turns: readonly RpTurn[]): "open" | "done" | "past" {
  const latest = turns.slice(-1);
  if (change.does === "delete") {
    if (!holdsMessage(turns, change.messageId)) return "done";
    return sameJson(latestTurnIds(turns), change.latestSeen) ? "open" : "past";
  }
  if (change.does === "edit") {
    const messages = turns.flatMap(({ prompt, variants }) => [...(prompt ? [prompt] : []), ...variants]);
    if (messages.some(({ id, content }) => id === change.messageId && content === change.content)) return "done";
    return holdsMessage(latest, change.messageId) ? "open" : "past";
  }
  if (turns.some(({ displayedVariantId }) => displayedVariantId === change.id)) return "done";
  return holdsMessage(latest, change.id) ? "open" : "past";
}
