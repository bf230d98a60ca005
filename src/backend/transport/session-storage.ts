import type { User } from "@supabase/auth-js";
import { type Fields, isRecord, numberOf, parseJson, recordOf, textOf } from "../../kit/read";
import { deviceStore, type Store, tabStore, writeJson } from "../../kit/storage";

export const SESSION_KEY = "rerozora.auth.2";
export const REMEMBER_KEY = "rerozora.auth.remember";
const VERIFIER_KEY = `${SESSION_KEY}-code-verifier`;

/**
 * Where the client library keeps the session: on the device, or only in this tab if the member chose not to stay signed
 * in. It is never in both.
 */
export function createSessionStorage(device: Store, tab: Store, changed: (key: string) => void = () => {}) {
  let isBeginning = false;
  const staysOnDevice = (key: string): boolean => {
    // A link in a mail opens in a new tab, which needs the code verifier as well.
    if (key === VERIFIER_KEY) return true;
    if (!isBeginning && device.read(key) !== null) return true;
    if (!isBeginning && tab.read(key) !== null) return false;
    return device.read(REMEMBER_KEY) !== "false";
  };
  const remove = (key: string) => {
    device.remove(key);
    tab.remove(key);
  };
  return {
    getItem: (key: string) => device.read(key) ?? tab.read(key),
    setItem(key: string, value: string) {
      // If the device is full, the session is kept in the tab and ends with it: members can still sign in.
      const isOnDevice = staysOnDevice(key) && device.write(key, value);
      if (!isOnDevice) tab.write(key, value);
      (isOnDevice ? tab : device).remove(key);
      changed(key);
    },
    /** The client library deletes the code verifier too early: the link in an unread mail still needs it. */
    removeItem(key: string) {
      if (key === VERIFIER_KEY) return;
      remove(key);
      changed(key);
    },
    remove,
    /**
     * Runs a sign-in. Its session is stored where the member chose, while a session that is only renewed is not moved.
     */
    async begin<Result>(signIn: () => Promise<Result>): Promise<Result> {
      isBeginning = true;
      try {
        return await signIn();
      } finally {
        isBeginning = false;
      }
    },
  };
}

/** Browsers send `storage` events only to other tabs. This sends one to the page that made the change. */
const announceChange = (key: string): boolean => window.dispatchEvent(new StorageEvent("storage", { key }));

export const memberSessionStorage = createSessionStorage(deviceStore, tabStore, announceChange);

export interface StoredSession {
  access_token: string;
  refresh_token: string;
  /** In seconds since 1970: by the server's clock at first, by this device's clock after a renewal. */
  expires_at: number;
  user: User;
}

/** The session of the member who is signed in on this device or in this tab. The server may have ended it since. */
export const storedSession = (): StoredSession | null => readSession(memberSessionStorage.getItem(SESSION_KEY));

/** The member of the stored session. */
export function storedMember(): { id: string; email: string; metadata: Fields } | null {
  const user = storedSession()?.user;
  return user ? { id: user.id, email: textOf(user.email), metadata: recordOf(user.user_metadata) } : null;
}

export const storedMemberId = (): string | null => storedSession()?.user.id ?? null;

export function readSession(text: string | null): StoredSession | null {
  const session = parseJson(text);
  if (!isRecord(session) || !isRecord(session.user) || !textOf(session.user.id)) return null;
  return {
    ...session,
    access_token: textOf(session.access_token),
    refresh_token: textOf(session.refresh_token),
    expires_at: numberOf(session.expires_at),
    user: session.user as unknown as User,
  };
}

/** Stores a renewed session. Its end is calculated with this device's clock, which may differ from the server's. */
export function keepRenewed(session: StoredSession): void {
  const seconds = numberOf(recordOf(session).expires_in, 3600);
  const expires_at = Math.floor(Date.now() / 1000) + seconds;
  memberSessionStorage.setItem(SESSION_KEY, JSON.stringify({ ...session, expires_at }));
}

/** Keeps the code verifier, so that links in mails and providers' pages can still sign the member in. */
export function forgetSession(): void {
  for (const store of [deviceStore, tabStore]) {
    for (const key of store.keys()) {
      if (key === SESSION_KEY || (key.startsWith(`${SESSION_KEY}-`) && key !== VERIFIER_KEY)) store.remove(key);
    }
  }
}

/** Forgets a session that the server has refused, unless a newer one has replaced it. */
export function endRefusedSession({ access_token }: StoredSession): void {
  if (storedSession()?.access_token !== access_token) return;
  forgetSession();
  announceChange(SESSION_KEY);
}

export const forgetVerifier = (): void => memberSessionStorage.remove(VERIFIER_KEY);

/** Requests a link by mail. If the request is refused, the link in an earlier mail still works. */
export async function askForLink<Answer extends { error: unknown }>(ask: () => Promise<Answer>): Promise<Answer> {
  const before = memberSessionStorage.getItem(VERIFIER_KEY);
  const answer = await ask();
  if (answer.error && before !== null) memberSessionStorage.setItem(VERIFIER_KEY, before);
  return answer;
}

/** Sets whether the next session outlasts this tab. */
export const chooseToStay = (remember: boolean): boolean => deviceStore.write(REMEMBER_KEY, String(remember));

/** False if the browser stores nothing for this site: nobody can stay signed in there. */
export const keepsSessions = (): boolean =>
  [deviceStore, tabStore].some((store) => store.write(PROBE, "") && store.remove(PROBE));

const PROBE = "rerozora.auth.probe";

/**
 * The session of a member who has just signed out. The sign-in page reads it and ends it on the server. Unlike a
 * parameter in the address, it can't be set by a link from another site.
 */
const LEFT_KEY = "rerozora.auth.left";

export const storeSignedOutSession = (session: StoredSession): boolean => writeJson(tabStore, LEFT_KEY, session);

export const hasSignedOutSession = (): boolean => tabStore.read(LEFT_KEY) !== null;

export function takeSignedOutSession(): StoredSession | null {
  const session = readSession(tabStore.read(LEFT_KEY));
  tabStore.remove(LEFT_KEY);
  return session;
}
