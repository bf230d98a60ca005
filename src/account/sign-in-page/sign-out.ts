import { clearSession } from "../../backend/transport/session-storage";
import { say } from "../../kit/status";
import { accountService } from "../account-service";

/** Every sign-out leads here. Whatever fails, the session is gone from this device afterwards. */
export async function signOutFirst(status: HTMLElement | null): Promise<void> {
  say(status, "Signing out…", "running");
  try {
    const { serverRevoked } = await (await accountService()).signOut();
    say(
      status,
      serverRevoked
        ? "You have been signed out."
        : "Signed out on this device. The server could not be reached, so other sessions will end when they expire.",
    );
  } catch {
    clearSession();
    say(status, "Signed out on this device.");
  }
}
