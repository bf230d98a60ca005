import { currentMemberId } from "../backend/client";
import { deviceStore } from "../kit/storage";
import type { SavedRp } from "../service/stories";
import { rpToContinue } from "./rps-to-show";

/** The member who had a story to continue when their stories were last seen here. */
const KEY = "rerozora.home-continues";

/** Whether Home keeps a place for it while it is asked for. */
export function hasStoryToContinue(): boolean {
  const member = currentMemberId();
  return member !== null && deviceStore.read(KEY) === member;
}

export function storyToContinue(rps: readonly SavedRp[]): SavedRp | null {
  const rp = rpToContinue(rps);
  deviceStore.write(KEY, rp ? (currentMemberId() ?? "") : "");
  return rp;
}
