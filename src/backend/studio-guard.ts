import { readFromHistory, storeInHistory } from "../kit/kept-view";
import { deviceStore, tabStore } from "../kit/storage";
import { whenPageRestored } from "../kit/wait";
import { accountData } from "./account-store";
import { endStudioVisit, STUDIO_KEY } from "./transport/studio-visit";

/**
 * While a story's character is open in the character creator, it takes the place of the member's own draft. This puts
 * the draft back on the next page, however the member left the creator.
 */
export function studioGuard(): void {
  const guard = location.pathname.includes("/creators/character/") ? skipAfterVisit : end;
  guard();
  whenPageRestored(guard);
}

function end(): void {
  if (tabStore.read(STUDIO_KEY) !== null) endStudioVisit(deviceStore, tabStore, accountData.owner());
}

/**
 * The creator's pages stay in the browser's history after the member has left the story's character. Back skips them:
 * what is typed there would no longer go to that character.
 */
function skipAfterVisit(): void {
  if (tabStore.read(STUDIO_KEY) !== null) storeInHistory("rerozoraStudio", true);
  else if (readFromHistory("rerozoraStudio")) history.back();
}
