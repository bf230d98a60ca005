import { announceNow, onPageEvent } from "../../kit/events";
import { findPublished, publish } from "../../kit/publish";
import { messageOf } from "../../kit/read";
import { deviceStore, tabStore } from "../../kit/storage";
import { recoveryCopies } from "../recovery-copies";
import { OWNER_KEY } from "../transport/account-data";
import { SyncUnavailable } from "./account-copy";
import { isUnsent } from "./decision";
import { bringBackOwnData } from "./own-data";
import { type PassResult, SYNCED_KEYS, syncOnce } from "./pass";
import { syncEntry } from "./sync-record";

export type SyncState = "idle" | "signed-out" | "syncing" | "unavailable" | "error" | "too-large" | "synced";

export interface SyncStatus {
  state: SyncState;
  error?: string;
}

/** A copy of the member's device library in their account, so that it follows them to another device. */
export interface CloudSync {
  /** Starts a pass, or joins the one that runs. */
  sync(): Promise<void>;
  status(): SyncStatus;
  readonly keys: string[];
  /** The keys of values that were replaced by a newer copy. */
  backups(): string[];
}

declare global {
  interface Window {
    RerozoraCloudSync?: CloudSync;
  }
}

const SYNC_INTERVAL = 20_000;
const SESSION_CHANGE_DELAY = 300;
/**
 * The first delay before a newer copy is tried again. It doubles each time, since the member may be typing for long.
 */
const FIRST_RETRY_DELAY = 1_000;
const RELOADED_KEY = "rerozora.sync.reloaded";
const MIN_RELOAD_INTERVAL = 15_000;

export function cloudSync(): void {
  const backend = findPublished("RerozoraBackend");
  if (!backend) return;
  let status: SyncStatus = { state: "idle" };
  let running: Promise<void> | null = null;
  let isOff = false;
  let retryDelay = FIRST_RETRY_DELAY;

  const say = (state: SyncState, error?: string) => {
    status = error ? { state, error } : { state };
    announceNow("rerozora:cloud-sync", status);
  };

  async function pass(): Promise<void> {
    if (isOff || !backend) return;
    await backend.ready.catch(() => null);
    const member = backend.user()?.id;
    if (!member) return say("signed-out");
    const isTheirs = () => backend.user()?.id === member && deviceStore.read(OWNER_KEY) === member;
    // Another tab may have signed in another member. This member's data is stashed then.
    if (!isTheirs()) return;
    say("syncing");
    try {
      const result = await syncOnce(member, {
        device: deviceStore,
        edge: backend.edge,
        isTheirs,
        mayChangeDevice: canReload,
      });
      if (!result) return;
      sayResult(result);
      if (!result.waiting) retryDelay = FIRST_RETRY_DELAY;
      else if (retryDelay < SYNC_INTERVAL) {
        setTimeout(start, retryDelay);
        retryDelay *= 2;
      }
      if (result.changed && tabStore.write(RELOADED_KEY, String(Date.now()))) location.reload();
    } catch (failure) {
      if (backend.user()?.id !== member) return;
      isOff = failure instanceof SyncUnavailable;
      if (isOff) say("unavailable");
      else say("error", messageOf(failure, "Sync failed"));
    }
  }

  function sayResult({ problem, tooLarge, waiting }: PassResult): void {
    if (problem) say("error", problem);
    else if (tooLarge) say("too-large", "Some data is too large to sync. Try smaller pictures.");
    else if (!waiting) say("synced");
  }

  function sync(): Promise<void> {
    running ??= pass().finally(() => {
      running = null;
    });
    return running;
  }

  publish("RerozoraCloudSync", {
    sync,
    status: () => ({ ...status }),
    keys: [...SYNCED_KEYS],
    backups: () => recoveryCopies(deviceStore),
  });

  const start = () => void sync();
  /** When the member leaves the page, only unsent changes matter: no answer can be shown any more. */
  const leave = () => {
    const member = backend.user()?.id ?? "";
    if (SYNCED_KEYS.some((key) => isUnsent(deviceStore.read(key), syncEntry(deviceStore, member, key)))) start();
  };
  backend.ready.then(start, () => {});
  onPageEvent("rerozora:session", () => setTimeout(start, SESSION_CHANGE_DELAY));
  document.addEventListener("visibilitychange", () => (document.hidden ? leave() : start()));
  bringBackOwnData(backend, start);
  window.addEventListener("pagehide", leave);
  setInterval(() => {
    if (document.visibilityState === "visible") start();
  }, SYNC_INTERVAL);
}

/**
 * Whether the page can be reloaded for newer data. If it still showed the older data, its next change would replace the
 * newer one. A reload waits for typed text, for an open dialog and until the page is visible, and isn't repeated too
 * soon. `Math.abs` is for a clock that was set back since the last reload.
 */
const canReload = (): boolean =>
  document.visibilityState === "visible" &&
  document.querySelector("dialog[open]") === null &&
  Math.abs(Date.now() - Number(tabStore.read(RELOADED_KEY) ?? 0)) > MIN_RELOAD_INTERVAL &&
  (findPublished("RerozoraInfrastructure")?.work.isSafe() ?? true);
