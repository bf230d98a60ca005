import { sameJson } from "../../kit/json";
import { type Seen, seenIn } from "./attempts";
import { holdsMessage } from "./turns";
import type { RpTurn, TurnKind } from "./types";

/** What failed last, and what Retry repeats. */
export type LastAction = { does: "reply"; kind: TurnKind; content: string } | StoryChange;

/** What changes messages that are told already. `counted` is the latest turn that the member was asked about. */
export type StoryChange =
  | { does: "choose"; id: string }
  | { does: "edit"; messageId: string; content: string }
  | { does: "delete"; messageId: string; counted: Seen };

/**
 * What the story says of a change that it was read for. `done`: it holds it already. `past`: it has gone on elsewhere,
 * so the change would take back what has been told behind it, and nobody was asked about that.
 */
export function standingOf(change: StoryChange, turns: readonly RpTurn[]): "open" | "done" | "past" {
  const latest = turns.slice(-1);
  if (change.does === "delete") {
    if (!holdsMessage(turns, change.messageId)) return "done";
    return sameJson(seenIn(turns), change.counted) ? "open" : "past";
  }
  if (change.does === "edit") {
    const messages = turns.flatMap(({ prompt, variants }) => [...(prompt ? [prompt] : []), ...variants]);
    if (messages.some(({ id, content }) => id === change.messageId && content === change.content)) return "done";
    return holdsMessage(latest, change.messageId) ? "open" : "past";
  }
  if (turns.some(({ displayedVariantId }) => displayedVariantId === change.id)) return "done";
  return holdsMessage(latest, change.id) ? "open" : "past";
}
