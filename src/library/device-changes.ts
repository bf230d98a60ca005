import { OWNER_KEY } from "../backend/transport/account-data";
import { deviceStore } from "../kit/storage";
import { whenBroughtBack } from "../kit/wait";

/** Runs when the data on this device has become somebody else's. */
export function whenOwnerChanges(run: () => void): void {
  let owner = deviceStore.read(OWNER_KEY);
  window.addEventListener("storage", () => {
    const now = deviceStore.read(OWNER_KEY);
    if (now === owner) return;
    owner = now;
    run();
  });
}

/** Runs whenever what a page shows under these keys may be out of date, be it by another tab or by another member. */
export function whenDeviceChanges(keys: readonly string[], run: () => void): void {
  window.addEventListener("storage", ({ key }) => {
    if (key === null || keys.includes(key)) run();
  });
  whenBroughtBack(run);
  whenOwnerChanges(run);
}
