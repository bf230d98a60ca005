import { OWNER_KEY } from "../backend/transport/account-data";
import { storedMemberId } from "../backend/transport/session-storage";
import { deviceStore } from "../kit/storage";
import { whenBroughtBack } from "../kit/wait";

/**
 * Runs when the data on this device has become somebody else's; `before` is empty when it was a visitor's. Not
 * while another tab has it for a member of its own: this page is still theirs who opened it, and they find their
 * data on coming back.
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
 * Loads the page anew when its member has left, so that nobody finds what they had typed. After a visitor it stays:
 * their words become those of whoever signs in.
 */
export const beginAnewForOthers = (): void => whenOwnerChanges((before) => before && location.reload());

/** Runs whenever what a page shows under these keys may be out of date, be it by another tab or by another member. */
export function whenDeviceChanges(keys: readonly string[], run: () => void): void {
  window.addEventListener("storage", ({ key }) => {
    if (key === null || keys.includes(key)) run();
  });
  whenBroughtBack(run);
}
