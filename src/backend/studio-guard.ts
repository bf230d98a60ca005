import { keepWithEntry, keptWithEntry } from "../kit/kept-view";
import { deviceStore, tabStore } from "../kit/storage";
import { whenBroughtBack } from "../kit/wait";
import { accountData } from "./account-store";
import { endStudioVisit, STUDIO_KEY } from "./transport/studio-visit";

/** Whichever way a member has left the character creator, their own draft lies in its place again. */
export function studioGuard(): void {
  const guard = location.pathname.includes("/creators/character/") ? stayOrPass : end;
  guard();
  whenBroughtBack(guard);
}

function end(): void {
  if (tabStore.read(STUDIO_KEY) !== null) endStudioVisit(deviceStore, tabStore, accountData.owner());
}

/**
 * The pages of a visit stay in the browser's history when it is over. Back leads past them to the story: what is
 * written there would no longer be its character.
 */
function stayOrPass(): void {
  if (tabStore.read(STUDIO_KEY) !== null) keepWithEntry("rerozoraStudio", true);
  else if (keptWithEntry("rerozoraStudio")) history.back();
}
