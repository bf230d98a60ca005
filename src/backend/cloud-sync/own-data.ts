import { isOwnData } from "../account-store";
import type { Backend } from "../client";
import { scopeAccount } from "../transport/account-move";

/**
 * Tabs of one device can have different sessions, and the one opened last has put the others' data away. Whoever
 * comes back to a tab finds their own again, before they change anything on what would be a visitor's library.
 */
export function bringBackOwnData(backend: Pick<Backend, "ready">, done: () => void): void {
  const returned = async () => {
    if (document.visibilityState !== "visible") return;
    await backend.ready;
    if (isOwnData()) return;
    await scopeAccount();
    done();
  };
  const run = () => void returned().catch(() => {});
  document.addEventListener("visibilitychange", run);
  window.addEventListener("focus", run);
}
