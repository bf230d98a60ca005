import { type Fields, parseJson, recordOf, textOf } from "../../kit/read";
import { deviceStore, type Store, tabStore } from "../../kit/storage";

export const SESSION_KEY = "rerozora.auth.2";
export const REMEMBER_KEY = "rerozora.auth.remember";

/**
 * Where the client library keeps the session: on the device, or in this tab alone when the member chose not to
 * stay signed in. A record never stands in both.
 */
export function sessionStorageOver(device: Store, tab: Store) {
  return {
    getItem: (key: string) => device.read(key) ?? tab.read(key),
    setItem(key: string, value: string) {
      // A mailed link opens in a tab of its own, which must find the code verifier.
      const remember = isVerifier(key) || device.read(REMEMBER_KEY) !== "false";
      // A full device keeps nobody from signing in: the session then ends with the tab.
      const isOnDevice = remember && device.write(key, value);
      if (!isOnDevice) tab.write(key, value);
      (isOnDevice ? tab : device).remove(key);
    },
    removeItem(key: string) {
      device.remove(key);
      tab.remove(key);
    },
  };
}

export const memberSessionStorage = sessionStorageOver(deviceStore, tabStore);

const STORES = [deviceStore, tabStore];

const isVerifier = (key: string): boolean => key.startsWith(SESSION_KEY) && key.endsWith("-code-verifier");

export const hasStoredSession = (): boolean => memberSessionStorage.getItem(SESSION_KEY) !== null;

/** Whose session is stored, as far as anybody can tell without asking. */
export function storedMember(): { id: string; email: string; metadata: Fields } | null {
  const { id, email, user_metadata } = recordOf(recordOf(parseJson(memberSessionStorage.getItem(SESSION_KEY))).user);
  return textOf(id) ? { id: textOf(id), email: textOf(email), metadata: recordOf(user_metadata) } : null;
}

export const storedMemberId = (): string | null => storedMember()?.id ?? null;

/** Forgets the session on this device. */
export function clearSession(stores: readonly Store[] = STORES): void {
  for (const store of stores) {
    for (const key of store.keys()) {
      if (key === SESSION_KEY || key.startsWith(`${SESSION_KEY}-`)) store.remove(key);
    }
  }
}

/** Forgets the session but for the code verifier, which a sign-in through a mailed link still needs. */
export async function clearSessionButVerifier(leave: () => Promise<unknown>): Promise<void> {
  const kept = STORES.flatMap((store) =>
    store
      .keys()
      .filter(isVerifier)
      .map((key) => ({ store, key, text: store.read(key) ?? "" })),
  );
  await leave();
  clearSession();
  for (const { store, key, text } of kept) store.write(key, text);
}
