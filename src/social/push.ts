/*
 * Manages push notifications on this device between three parties: the native bridge, which knows
 * the permission and the token, the social service, which registers the token, and the device's
 * storage, which remembers the outcome. Requests to the bridge are answered by events that come in
 * through `_native`, and `enable` waits for them one after the other: permission, then token, then
 * registration. Listeners get a fresh status after each step that calls `notify`. New tokens and
 * session changes register the device again while push is enabled.
 */
import { insideApp } from "../backend/transport/calls";
import { appDestination, pageNameOf } from "../kit/address";
import { findPublished, publish } from "../kit/publish";
import { type Fields, looseTextOf, oneOf, parseJson, recordOf, textOf } from "../kit/read";
import { changeJson, deviceStore, readJson } from "../kit/storage";
import { friendly, normalizeError, SocialError } from "./contracts";
import { socialLayer } from "./data";
import { listeners } from "./kit/listeners";
import { nativePush, nativeRequests } from "./native-push";

/** The state of push notifications on this device. It says "registered" only when the service really has the device. */
export interface PushStatus {
  permission: Permission | "unsupported" | "awaiting_native";
  registration: Registration;
  error: string | null;
  enabledByUser: boolean;
}

type Permission = "default" | "granted" | "denied" | "blocked";
type Registration = "none" | "registered" | "awaiting_backend" | "failed";

export interface SocialPush {
  status(): PushStatus;
  permission(): PushStatus["permission"];
  /** To be called only after the member was told what it is about and has agreed. */
  enable(): Promise<PushStatus>;
  disable(): Promise<PushStatus>;
  openSettings(): void;
  onChange(listener: (status: PushStatus) => void): () => void;
  _native(event: unknown): void;
}

declare global {
  interface Window {
    RerozoraSocialPush?: SocialPush;
  }
}

const KEY = "rerozora.social.push";
const PERMISSIONS: readonly Permission[] = ["default", "granted", "denied", "blocked"];
const REGISTRATIONS: readonly Registration[] = ["none", "registered", "awaiting_backend", "failed"];

interface Stored {
  registration: Registration;
  token: string;
  enabled: boolean;
}

/**
 * Makes a complete record from whatever was stored. An unknown registration becomes "none", and
 * `enabled` must be exactly `true`, so a damaged entry can't turn push on.
 */
const readStored = (value: unknown): Stored => {
  const { registration, token, enabled } = recordOf(value);
  return {
    registration: oneOf(REGISTRATIONS, registration, "none"),
    token: textOf(token),
    enabled: enabled === true,
  };
};

export function createSocialPush(): SocialPush {
  // Kept in memory only. After a reload the stored registration can still be "failed" while this
  // is null, so screens need a text for that case.
  let error: string | null = null;
  const changes = listeners<PushStatus>();
  const requests = nativeRequests();

  const stored = () => readJson(deviceStore, KEY, readStored);
  // Replaces only the given fields: `store({ enabled: false })` leaves the token and the
  // registration as they were.
  const store = (change: Partial<Stored>) =>
    void changeJson(deviceStore, KEY, readStored, (value) => ({ ...value, ...change }));

  // Asked from the bridge each time and never stored, because the member can change it in the
  // Android settings.
  function permission(): PushStatus["permission"] {
    const native = nativePush();
    if (!native)
      return insideApp() || findPublished("RerozoraSocialPreview")?.active() ? "awaiting_native" : "unsupported";
    // A missing method or an unknown answer counts as "default", which means that the member can
    // still be asked.
    const state = native.getPermissionState?.();
    return oneOf(PERMISSIONS, state, "default");
  }

  function status(): PushStatus {
    const { registration, enabled } = stored();
    return { permission: permission(), registration, error, enabledByUser: enabled };
  }

  const notify = () => changes.notify(status());

  // Doesn't reject when the service refuses. The outcome goes into the stored registration and
  // `error`, where `status` finds it.
  async function register(token: string): Promise<void> {
    let registration: Registration = "registered";
    error = null;
    try {
      const native = nativePush();
      await socialLayer().registerPushDevice({
        token,
        platform: "android",
        distribution:
          textOf(native?.getDistribution?.()) || (findPublished("RerozoraSocialSafety")?.distribution() ?? ""),
        appVersion: looseTextOf(native?.getAppVersion?.()),
      });
    } catch (failure) {
      const problem = normalizeError(failure);
      const isComing = problem.code === "AWAITING_INTEGRATION";
      // AWAITING_INTEGRATION gives "awaiting_backend" without an error text, NOT_CONNECTED gives
      // the same state with one, and any other code gives "failed" with one.
      registration = isComing || problem.code === "NOT_CONNECTED" ? "awaiting_backend" : "failed";
      if (!isComing) error = friendly(problem);
    }
    // The token is stored after a failure too, so the next session change can try again without
    // asking the bridge for it.
    store({ registration, token });
    notify();
  }

  const handlers: Record<string, (event: Fields) => void> = {
    permission(event) {
      requests.resolve("permission", event);
      notify();
    },
    // Only passes the token on to the waiting `enable`, which registers it.
    token: (event) => requests.resolve("token", event),
    token_refresh({ token }) {
      // The bridge may renew a token while push is off. Registering it then would undo the
      // member's choice.
      if (stored().enabled) void register(textOf(token));
    },
    error({ message }) {
      error = textOf(message) || "Push error";
      notify();
    },
    opened: ({ path }) => openHub(textOf(path)),
  };

  // Registers the device for the member who is signed in now.
  findPublished("RerozoraSocialData")?.onChange((change) => {
    const { enabled, token } = stored();
    if (change === "session" && enabled && token) void register(token);
  });

  return {
    status,
    permission,
    async enable() {
      const native = nativePush();
      if (!native) {
        throw new SocialError("AWAITING_INTEGRATION", "Push alerts are coming in a future REROZORA update.", {
          op: "RerozoraNativePush bridge",
        });
      }
      // Typed as unknown because the bridge's event may replace it with an unchecked value. Only
      // the exact "granted" leads on.
      let state: unknown = permission();
      if (state === "blocked") {
        throw new SocialError("FORBIDDEN", "Notifications are blocked for REROZORA in Android settings.");
      }
      if (state !== "granted") {
        ({ state } = await requests.send("permission", () => native.requestPermission()));
        notify();
      }
      // A refusal is a normal result and not an exception, so callers must look at the permission
      // in the returned status.
      if (state !== "granted") {
        store({ enabled: false });
        return status();
      }
      // Stored before the token is requested, so that a `token_refresh` arriving in the meantime
      // isn't ignored.
      store({ enabled: true });
      const { token } = await requests.send("token", () => native.requestToken());
      await register(textOf(token));
      return status();
    },
    async disable() {
      const { token } = stored();
      // Comes before the wait below: a session change or a renewed token in that time finds push
      // turned off and doesn't register the device again.
      store({ enabled: false, registration: "none" });
      if (token) await forgetDevice(token);
      try {
        nativePush()?.deleteToken?.();
      } catch {
        // The service no longer sends anything to this token, so the app may keep it.
      }
      notify();
      return status();
    },
    openSettings: () => nativePush()?.openNotificationSettings?.(),
    onChange: changes.subscribe,
    _native(given) {
      const event = recordOf(typeof given === "string" ? parseJson(given) : given);
      const type = textOf(event.type);
      // The type comes from outside. Checking for own keys keeps a name such as "toString" from
      // reaching an inherited method.
      if (Object.hasOwn(handlers, type)) handlers[type]?.(event);
    },
  };
}

/** A failure here doesn't matter, since the app deletes its token as well. */
const forgetDevice = async (token: string): Promise<unknown> =>
  findPublished("RerozoraSocialData")
    ?.unregisterPushDevice({ token })
    .catch(() => {});

/** Opens the address in a pressed notification, but only if it is a page of the hub. */
function openHub(path: string): void {
  try {
    const address = appDestination(path);
    // The check is on the resolved address and not on the given text. Other pages of the app are
    // ignored as well.
    if (pageNameOf(address) === "social") location.assign(address);
  } catch {
    // Not an address of this app.
  }
}

export const socialPush = (): void => void publish("RerozoraSocialPush", createSocialPush());
