/*
 * Works out what screens show from the stored story and the journal, and changes neither. A
 * pending choice of reply is laid over a copy of the latest turn; without one, the stored story is
 * handed on as it is.
 */
import type { ControllerState } from "../model/types";
import { type PreviewChoice, pendingIn, type RecoveryJournal } from "./journal";
import { currentReply, type StoredStory, type StoredTurn } from "./stored-story";

/** The state of the open story as screens see it. */
export interface OpenState extends ControllerState {
  readonly bundle: StoredStory | null;
}

export const CLOSED: OpenState = { phase: "closed", bundle: null, error: null, derivationStatus: "unknown" };

/** The stored story, but with the reply that the member has chosen to see. */
export function shownStory(
  story: StoredStory,
  journal: RecoveryJournal,
): Pick<OpenState, "bundle" | "derivationStatus"> {
  // While a continuation or a deletion is pending, the choice is passed over.
  const { continuation, deletion, choice } = pendingIn(journal, story.id);
  const isChosen = !continuation && !deletion && choice && isPossible(choice, story.turns.at(-1));
  return {
    bundle: isChosen ? withLatestTurn(story, { displayedVariantId: choice.id }) : story,
    derivationStatus: story.derivationStatus,
  };
}

/**
 * A choice made at prompt revision 1 no longer counts once the turn is at revision 2.
 */
const isPossible = ({ turnId, promptRevision, id }: PreviewChoice, turn: StoredTurn | undefined): boolean =>
  turn?.id === turnId &&
  turn.promptRevision === promptRevision &&
  turn.committedVariantId === null &&
  currentReply(turn, id) !== undefined;

/**
 * A story without turns stays without: the change has nowhere to go.
 */
export const withLatestTurn = (story: StoredStory, change: Partial<StoredTurn>): StoredStory => ({
  ...story,
  turns: story.turns.map((turn, at) => (at === story.turns.length - 1 ? { ...turn, ...change } : turn)),
});
