import type { Fields } from "../kit/read";
import { withTimeout } from "../kit/wait";
import { SocialError } from "./contracts";

/** The interface that the Android app adds to the page. It answers with events. */
export interface NativePush {
  isAvailable?(): unknown;
  getPermissionState?(): unknown;
  requestPermission(): void;
  requestToken(): void;
  deleteToken?(): void;
  openNotificationSettings?(): void;
  getDistribution?(): unknown;
  getAppVersion?(): unknown;
}

declare global {
  interface Window {
    RerozoraNativePush?: NativePush;
  }
}

export function nativePush(): NativePush | null {
  const found = window.RerozoraNativePush;
  try {
    return found && String(found.isAvailable?.()) === "true" ? found : null;
  } catch {
    return null;
  }
}

const APP_TIMEOUT = 60_000;

/** Asks the app and waits for the event that answers. One event answers everybody who is waiting for its kind. */
export function nativeRequests() {
  const waiting = { permission: new Set<(event: Fields) => void>(), token: new Set<(event: Fields) => void>() };
  return {
    async send(kind: keyof typeof waiting, ask: () => void): Promise<Fields> {
      let settle: (event: Fields) => void = () => {};
      const answered = new Promise<Fields>((done) => {
        settle = done;
      });
      waiting[kind].add(settle);
      try {
        ask();
        return await withTimeout(answered, APP_TIMEOUT, () => {
          throw new SocialError("NETWORK", "Android didn’t respond. Please try again.");
        });
      } finally {
        waiting[kind].delete(settle);
      }
    },
    resolve(kind: keyof typeof waiting, event: Fields): void {
      for (const settle of waiting[kind]) settle(event);
    },
  };
}
