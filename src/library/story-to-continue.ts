import { currentMemberId } from "../backend/client";
import { deviceStore } from "../kit/storage";
import type { SavedRp } from "../service/stories";
import { rpToContinue } from "./rps-to-show";

/** The storage key for the member who had a story to continue when this device last loaded their stories. */
const KEY = "rerozora.home-continues";

/** Whether Home keeps space for a story to continue while it is loading. */
export function hasStoryToContinue(): boolean {
  const member = currentMemberId();
  return member !== null && deviceStore.read(KEY) === member;
}

export function rememberStoryToContinue(rps: readonly SavedRp[]): SavedRp | null {
  const rp = rpToContinue(rps);
  deviceStore.write(KEY, rp ? (currentMemberId() ?? "") : "");
  return rp;
}
