import type { ControllerState, RpController, RpTurn, RpVariant } from "../model/types";

/** The replies that answer the turn's message as it now reads. */
export const candidatesOf = (turn: RpTurn): RpVariant[] =>
  turn.variants.filter(({ promptRevision }) => promptRevision === turn.promptRevision);

/** Only the latest turn is open to another reply; what is told before it stands. */
export const shownCandidate = (turn: RpTurn, isLatest: boolean): RpVariant | undefined => {
  const id = isLatest ? turn.displayedVariantId : turn.committedVariantId;
  return candidatesOf(turn).find((candidate) => candidate.id === id);
};

/** A reply that opens a turn of its own is being written, rather than another one for the latest turn. */
export const writesNextTurn = ({ phase, generationTurnId, bundle }: ControllerState): boolean =>
  (phase === "generating" || phase === "committing") && generationTurnId !== bundle?.turns.at(-1)?.id;

/**
 * The latest turn is the one whose reply is being written. The story may hold a message before there is a reply to it.
 */
export function isAwaited({ state, active, generationView }: RpController, turn: RpTurn): boolean {
  if (state.phase !== "generating") return false;
  if (generationView().turnId === turn.id) return true;
  const { prompt } = turn;
  return prompt !== null && candidatesOf(turn).length === 0 && [prompt.content, ""].includes(active?.message ?? "");
}
