import { deviceStore } from "../../kit/storage";
import type { Backend } from "../client";
import { OWNER_KEY, scopeAccount } from "../transport/account-data";

/**
 * Tabs of one device can have different sessions, and the one opened last has put the others' data away. Whoever
 * comes back to a tab finds their own again, before they change anything on what would be a visitor's library.
 */
export function bringBackOwnData(backend: Pick<Backend, "ready" | "sb" | "user">, done: () => void): void {
  const returned = async () => {
    if (document.visibilityState !== "visible") return;
    await backend.ready;
    const mine = backend.user()?.id;
    if ((deviceStore.read(OWNER_KEY) ?? "") === (mine ?? "")) return;
    const { data, error } = await backend.sb.auth.getSession();
    // The session may have ended in another tab, and this one hasn't heard of it yet.
    if (error || data.session?.user.id !== mine || backend.user()?.id !== mine) return;
    scopeAccount(mine);
    done();
  };
  const run = () => void returned().catch(() => {});
  document.addEventListener("visibilitychange", run);
  window.addEventListener("focus", run);
}
