import { insideApp } from "../backend/transport/calls";
import { appDestination, pageNameOf } from "../kit/address";
import { partner, publish } from "../kit/publish";
import { type Fields, oneOf, parseJson, recordOf, textOf, wordOf } from "../kit/read";
import { changeJson, deviceStore, readJson } from "../kit/storage";
import { withTimeout } from "../kit/wait";
import { friendly, normalizeError, SocialError } from "./contracts";
import { socialLayer } from "./data";

/** Whether this device can tell the member what happens, and the steps that lead there. It never claims more than is so. */
export interface PushStatus {
  permission: Permission | "unsupported" | "awaiting_native";
  registration: Registration;
  error: string | null;
  enabledByUser: boolean;
}

type Permission = "default" | "granted" | "denied" | "blocked";
type Registration = "none" | "registered" | "awaiting_backend" | "failed";

/** What the Android app lays on the page. Its answers come back through `_native`. */
interface NativePush {
  isAvailable?(): unknown;
  getPermissionState?(): unknown;
  requestPermission(): void;
  requestToken(): void;
  deleteToken?(): void;
  openNotificationSettings?(): void;
  getDistribution?(): unknown;
  getAppVersion?(): unknown;
}

export interface SocialPush {
  status(): PushStatus;
  permission(): PushStatus["permission"];
  /** Only once the member has read what it is about and wants it. */
  enable(): Promise<PushStatus>;
  disable(): Promise<PushStatus>;
  openSettings(): void;
  onChange(hear: (status: PushStatus) => void): () => void;
  _native(event: unknown): void;
}

declare global {
  interface Window {
    RerozoraNativePush?: NativePush;
    RerozoraSocialPush?: SocialPush;
  }
}

const KEY = "rerozora.social.push";
const APP_ANSWERS_WITHIN = 60_000;
const PERMISSIONS: readonly Permission[] = ["default", "granted", "denied", "blocked"];
const REGISTRATIONS: readonly Registration[] = ["none", "registered", "awaiting_backend", "failed"];

interface Stored {
  registration: Registration;
  token: string;
  enabled: boolean;
}

const readStored = (value: unknown): Stored => {
  const { registration, token, enabled } = recordOf(value);
  return {
    registration: oneOf(REGISTRATIONS, registration, "none"),
    token: textOf(token),
    enabled: enabled === true,
  };
};

function bridge(): NativePush | null {
  const found = window.RerozoraNativePush;
  try {
    return found && String(found.isAvailable?.()) === "true" ? found : null;
  } catch {
    return null;
  }
}

export function createSocialPush(): SocialPush {
  let error: string | null = null;
  const listeners = new Set<{ hear: (status: PushStatus) => void }>();
  /** Whoever waits for the app to answer; one answer is for all of them. */
  const waiting = { permission: new Set<(event: Fields) => void>(), token: new Set<(event: Fields) => void>() };

  const stored = () => readJson(deviceStore, KEY, readStored);
  const store = (change: Partial<Stored>) =>
    void changeJson(deviceStore, KEY, readStored, (value) => ({ ...value, ...change }));

  function permission(): PushStatus["permission"] {
    const native = bridge();
    if (!native) return insideApp() || partner("RerozoraSocialPreview")?.active() ? "awaiting_native" : "unsupported";
    const state = native.getPermissionState?.();
    return oneOf(PERMISSIONS, state, "default");
  }

  function status(): PushStatus {
    const { registration, enabled } = stored();
    return { permission: permission(), registration, error, enabledByUser: enabled };
  }

  function tell(): void {
    for (const { hear } of [...listeners]) {
      try {
        hear(status());
      } catch (failure) {
        reportError(failure);
      }
    }
  }

  async function answerTo(kind: keyof typeof waiting, ask: () => void): Promise<Fields> {
    let settle: (event: Fields) => void = () => {};
    const answered = new Promise<Fields>((done) => {
      settle = done;
    });
    waiting[kind].add(settle);
    try {
      ask();
      return await withTimeout(answered, APP_ANSWERS_WITHIN, () => {
        throw new SocialError("NETWORK", "Android didn’t respond. Please try again.");
      });
    } finally {
      waiting[kind].delete(settle);
    }
  }

  async function register(token: string): Promise<void> {
    let registration: Registration = "registered";
    error = null;
    try {
      const native = bridge();
      await socialLayer().registerPushDevice({
        token,
        platform: "android",
        distribution: textOf(native?.getDistribution?.()) || (partner("RerozoraSocialSafety")?.distribution() ?? ""),
        appVersion: wordOf(native?.getAppVersion?.()),
      });
    } catch (failure) {
      const problem = normalizeError(failure);
      const isComing = problem.code === "AWAITING_INTEGRATION";
      registration = isComing || problem.code === "NOT_CONNECTED" ? "awaiting_backend" : "failed";
      if (!isComing) error = friendly(problem);
    }
    store({ registration, token });
    tell();
  }

  const heard: Record<string, (event: Fields) => void> = {
    permission(event) {
      for (const settle of waiting.permission) settle(event);
      tell();
    },
    token(event) {
      for (const settle of waiting.token) settle(event);
    },
    token_refresh({ token }) {
      if (stored().enabled) void register(textOf(token));
    },
    error({ message }) {
      error = textOf(message) || "Push error";
      tell();
    },
    opened: ({ path }) => openHub(textOf(path)),
  };

  // The device's token belongs to whoever is signed in now.
  partner("RerozoraSocialData")?.onChange((change) => {
    const { enabled, token } = stored();
    if (change === "session" && enabled && token) void register(token);
  });

  return {
    status,
    permission,
    async enable() {
      const native = bridge();
      if (!native) {
        throw new SocialError("AWAITING_INTEGRATION", "Push alerts are coming in a future REROZORA update.", {
          op: "RerozoraNativePush bridge",
        });
      }
      let state: unknown = permission();
      if (state === "blocked") {
        throw new SocialError("FORBIDDEN", "Notifications are blocked for REROZORA in Android settings.");
      }
      if (state !== "granted") {
        ({ state } = await answerTo("permission", () => native.requestPermission()));
        tell();
      }
      if (state !== "granted") {
        store({ enabled: false });
        return status();
      }
      store({ enabled: true });
      const { token } = await answerTo("token", () => native.requestToken());
      await register(textOf(token));
      return status();
    },
    async disable() {
      const { token } = stored();
      store({ enabled: false, registration: "none" });
      if (token) await forgetDevice(token);
      try {
        bridge()?.deleteToken?.();
      } catch {
        // The app forgets it when the service no longer sends to it.
      }
      tell();
      return status();
    },
    openSettings: () => bridge()?.openNotificationSettings?.(),
    onChange(hear) {
      const listener = { hear };
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    _native(given) {
      const event = recordOf(typeof given === "string" ? parseJson(given) : given);
      const type = textOf(event.type);
      if (Object.hasOwn(heard, type)) heard[type]?.(event);
    },
  };
}

/** A device that the service can't take off now is off all the same: the app deletes its token. */
const forgetDevice = async (token: string): Promise<unknown> =>
  partner("RerozoraSocialData")
    ?.unregisterPushDevice({ token })
    .catch(() => {});

/** A pressed alert leads to the hub and nowhere else. */
function openHub(path: string): void {
  try {
    const address = appDestination(path);
    if (pageNameOf(address) === "social") location.assign(address);
  } catch {
    // Not an address of this app.
  }
}

export const socialPush = (): void => void publish("RerozoraSocialPush", createSocialPush());
