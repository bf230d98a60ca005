import { MAY_STILL_FINISH, type TurnDesk } from "./turn-desk";
import type { ControllerState, RpController } from "./types";

type Actions = Pick<RpController, "selectVariant" | "editLatestUser" | "editLatestAi">;

/** What the transcript needs to know: the turns, and what is being done with them. */
export const controllerOver = (desk: TurnDesk, actions: Actions): RpController => ({
  get state(): ControllerState {
    const { opened, active, error, generationTurnId, story } = desk;
    return {
      phase: !opened ? "closed" : active ? "generating" : "provisional",
      bundle: opened ? story.rp : null,
      error,
      derivationStatus: story.rp.derivationStatus,
      ...(generationTurnId && { generationTurnId }),
    };
  },
  get active() {
    return desk.active;
  },
  pendingContinuation: null,
  latest: () => desk.story.latest,
  generationView: () => ({
    turnId: desk.generationTurnId ?? desk.story.latest?.id,
    kind: desk.active ? "typing" : "candidate",
    showCandidate: !desk.active,
  }),
  cancel() {
    desk.error = MAY_STILL_FINISH;
    desk.story.emit();
  },
  ...actions,
});
