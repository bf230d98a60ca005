import { forgetSession } from "../../backend/transport/session-storage";
import { forgetWantedStory } from "../../device/wanted-story";
import { askFirst } from "../../kit/dialog";
import { say } from "../../kit/status";
import { accountService } from "../account-service";
import { leaveSignIn } from "../sign-in-addresses";

/** Signs the member out on the server and says whether that worked. This device forgets the session in any case. */
export async function signOut(status: HTMLElement | null): Promise<void> {
  say(status, "Signing out…", "running");
  forgetWantedStory();
  try {
    const { serverRevoked } = await (await accountService()).signOut();
    say(
      status,
      serverRevoked
        ? "You have been signed out. This applies to all your devices."
        : "Signed out on this device. The server could not be reached, so other sessions will end when they expire.",
    );
  } catch {
    forgetSession();
    say(status, "Signed out on this device.");
  }
}

/** Asks before signing out, since the member may have followed a link that somebody else has made. */
export async function askToSignOut(status: HTMLElement | null): Promise<void> {
  const agreed = await askFirst({
    title: "Sign out?",
    text: "This signs you out on all your devices.",
    confirm: "Sign out",
    cancel: "Stay signed in",
  });
  return agreed ? signOut(status) : leaveSignIn();
}
