import type { ControllerState, RpController, RpTurn, RpVariant } from "../model/types";

/** The replies to the turn's message in its current wording. */
export const repliesOf = (turn: RpTurn): RpVariant[] =>
  turn.variants.filter(({ promptRevision }) => promptRevision === turn.promptRevision);

/** The reply that a turn shows. Only the latest turn can still show another one than the accepted reply. */
export const shownReply = (turn: RpTurn, isLatest: boolean): RpVariant | undefined => {
  const id = isLatest ? turn.displayedVariantId : turn.committedVariantId;
  return repliesOf(turn).find((reply) => reply.id === id);
};

/** Whether the reply that is being written begins a new turn, rather than being another one for the latest turn. */
export const writesNextTurn = ({ phase, generationTurnId, bundle }: ControllerState): boolean =>
  (phase === "generating" || phase === "committing") && generationTurnId !== bundle?.turns.at(-1)?.id;

/**
 * Whether this turn waits for the reply that is being written. A message that was just sent may already be part of the
 * story, as a turn without a reply: it is recognised by its text.
 */
export function isAwaitingReply({ state, active, generationView }: RpController, turn: RpTurn): boolean {
  if (state.phase !== "generating") return false;
  if (generationView().turnId === turn.id) return true;
  const { prompt } = turn;
  return prompt !== null && repliesOf(turn).length === 0 && [prompt.content, ""].includes(active?.message ?? "");
}
