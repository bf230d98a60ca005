import { deviceStore, tabStore } from "../kit/storage";
import { whenBroughtBack } from "../kit/wait";
import { accountData } from "./account-store";
import { endStudioVisit, STUDIO_KEY } from "./transport/studio-visit";

/** Whichever way a member has left the character creator, their own draft lies in its place again. */
export function studioGuard(): void {
  if (location.pathname.includes("/creators/character/")) return;
  const end = () => {
    if (tabStore.read(STUDIO_KEY) !== null) endStudioVisit(deviceStore, tabStore, accountData.owner());
  };
  end();
  whenBroughtBack(end);
}
