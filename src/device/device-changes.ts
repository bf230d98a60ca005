import { OWNER_KEY } from "../backend/transport/account-data";
import { storedMemberId } from "../backend/transport/session-storage";
import { deviceStore } from "../kit/storage";
import { whenPageRestored } from "../kit/wait";

/**
 * Runs when the owner of this device's data has changed. `before` is the previous owner, or empty for a visitor. It
 * doesn't run if another tab has taken over the data for its own member: this page still belongs to the member who
 * opened it, and their data is back when they return to it.
 */
export function whenOwnerChanges(run: (before: string) => void): void {
  let owner = deviceStore.read(OWNER_KEY) ?? "";
  window.addEventListener("storage", () => {
    if (owner === (storedMemberId() ?? "")) return;
    const before = owner;
    owner = deviceStore.read(OWNER_KEY) ?? "";
    if (owner !== before) run(before);
  });
}

/**
 * Reloads the page when its member has signed out, so that nobody else finds what they had typed. A visitor's page
 * isn't reloaded, because their words belong to the member who signs in.
 */
export const reloadAfterSignOut = (): void => whenOwnerChanges((before) => before && location.reload());

/** Runs whenever the data under these keys may have changed, in another tab or through a change of member. */
export function whenDeviceChanges(keys: readonly string[], run: () => void): void {
  window.addEventListener("storage", ({ key }) => {
    if (key === null || keys.includes(key)) run();
  });
  whenPageRestored(run);
}
