import { forgetSession } from "../../backend/transport/session-storage";
import { forgetWanted } from "../../device/wanted-story";
import { askFirst } from "../../kit/dialog";
import { say } from "../../kit/status";
import { accountService } from "../account-service";
import { openHome } from "../open-home";

/**
 * Every sign-out leads here. Whatever fails, the session is gone from this device; this tells what the service says.
 */
export async function signOut(status: HTMLElement | null): Promise<void> {
  say(status, "Signing out…", "running");
  forgetWanted();
  try {
    const { serverRevoked } = await (await accountService()).signOut();
    say(
      status,
      serverRevoked
        ? "You have been signed out. This holds for all your devices."
        : "Signed out on this device. The server could not be reached, so other sessions will end when they expire.",
    );
  } catch {
    forgetSession();
    say(status, "Signed out on this device.");
  }
}

/** For whom an address has led here that anybody can have written. */
export async function askToSignOut(status: HTMLElement | null): Promise<void> {
  const agreed = await askFirst({
    title: "Sign out?",
    text: "This signs you out on all your devices.",
    confirm: "Sign out",
    cancel: "Stay signed in",
  });
  return agreed ? signOut(status) : openHome();
}
