import { durableDeviceStore } from "../kit/durable-store";
import { pageLocks } from "../kit/page-locks";
import { tabStore } from "../kit/storage";
import { oncePerPause } from "../kit/wait";
import { TYPING_PAUSE, type UnsentStore, unsentStore } from "./unsent-store";

const open = new Map<string, UnsentStore>();
const atPause = oncePerPause(TYPING_PAUSE);

/** This page's unsent texts for one place, which is a story or a conversation. */
export function unsentStoreFor(member: string, place: string): UnsentStore {
  if (open.size === 0) storeWhenLeaving();
  const key = `${member} ${place}`;
  const store =
    open.get(key) ??
    unsentStore({ device: durableDeviceStore, tab: tabStore, pages: pageLocks, atPause }, member, place);
  open.set(key, store);
  return store;
}

const settleAll = (): boolean => [...open.values()].map((store) => store.settle()).every(Boolean);

/**
 * Stores the last letters when the page is hidden or left, without waiting for a pause. If the device refuses them, the
 * browser asks before it leaves the page.
 */
function storeWhenLeaving(): void {
  window.addEventListener("pagehide", settleAll);
  document.addEventListener("visibilitychange", () => document.hidden && settleAll());
  window.addEventListener("beforeunload", (event) => {
    if (!settleAll()) event.preventDefault();
  });
}
