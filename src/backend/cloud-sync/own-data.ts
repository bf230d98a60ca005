import { isOwnData } from "../account-store";
import type { Backend } from "../client";
import { updateOwner } from "../transport/account-move";

/**
 * Two tabs can have sessions of different members, but the device has only one member's data in use. When a member
 * comes back to their tab, this restores their data before they change anything.
 */
export function bringBackOwnData(backend: Pick<Backend, "ready">, done: () => void): void {
  const restore = async () => {
    if (document.visibilityState !== "visible") return;
    await backend.ready;
    if (isOwnData()) return;
    await updateOwner();
    done();
  };
  const run = () => void restore().catch(() => {});
  document.addEventListener("visibilitychange", run);
  window.addEventListener("focus", run);
}
