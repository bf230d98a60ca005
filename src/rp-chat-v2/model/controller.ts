/*
 * Presents the tracker's state in the shape that the transcript reads, worked out anew at each
 * access, so nothing here can become outdated. The actions that change turns are passed in by the
 * model.
 */
import { MAY_STILL_FINISH, type RequestTracker } from "./request-tracker";
import type { ControllerState, RpController } from "./types";

type Actions = Pick<RpController, "selectVariant" | "editLatestUser" | "editLatestAi">;

/** What the transcript needs to know: the turns, and what is being done with them. */
export const createController = (tracker: RequestTracker, actions: Actions): RpController => ({
  get state(): ControllerState {
    // `opened` is checked before `active`, so a story that isn't open counts as closed even during
    // a request.
    const { opened, active, error, generationTurnId, story } = tracker;
    return {
      phase: !opened ? "closed" : active ? "generating" : "provisional",
      bundle: opened ? story.rp : null,
      error,
      derivationStatus: story.rp.derivationStatus,
      ...(generationTurnId && { generationTurnId }),
    };
  },
  get active() {
    return tracker.active;
  },
  pendingContinuation: null,
  latest: () => tracker.story.latest,
  generationView: () => ({
    turnId: tracker.generationTurnId ?? tracker.story.latest?.id,
    kind: tracker.active ? "typing" : "candidate",
    showCandidate: !tracker.active,
  }),
  // Only shows a message and tells the listeners. The request isn't stopped, and `active` stays as
  // it is.
  cancel() {
    tracker.error = MAY_STILL_FINISH;
    tracker.story.emit();
  },
  ...actions,
});
