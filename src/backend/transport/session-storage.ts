import type { User } from "@supabase/auth-js";
import { type Fields, isRecord, numberOf, parseJson, recordOf, textOf } from "../../kit/read";
import { deviceStore, type Store, tabStore, writeJson } from "../../kit/storage";

export const SESSION_KEY = "rerozora.auth.2";
export const REMEMBER_KEY = "rerozora.auth.remember";
const VERIFIER_KEY = `${SESSION_KEY}-code-verifier`;

/**
 * Where the client library keeps the session: on the device, or in this tab alone when the member chose not to
 * stay signed in. A record never stands in both.
 */
export function sessionStorageOver(device: Store, tab: Store, changed: (key: string) => void = () => {}) {
  let isBeginning = false;
  const staysOnDevice = (key: string): boolean => {
    // A mailed link opens in a tab of its own, which must find the code verifier.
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
      // A full device keeps nobody from signing in: the session then ends with the tab.
      const isOnDevice = staysOnDevice(key) && device.write(key, value);
      if (!isOnDevice) tab.write(key, value);
      (isOnDevice ? tab : device).remove(key);
      changed(key);
    },
    /** The client library throws the verifier away too early: a mail that is still unread needs it. */
    removeItem(key: string) {
      if (key === VERIFIER_KEY) return;
      remove(key);
      changed(key);
    },
    remove,
    /** A new session is kept as its member chose; one that is only renewed stays where it is. */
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

/** What happens in this tab the page hears as it hears of the others. */
const tellPage = (key: string): boolean => window.dispatchEvent(new StorageEvent("storage", { key }));

export const memberSessionStorage = sessionStorageOver(deviceStore, tabStore, tellPage);

export interface StoredSession {
  access_token: string;
  refresh_token: string;
  /** In seconds since 1970, by this device's clock once it has been renewed here. */
  expires_at: number;
  user: User;
}

/** Who is signed in on this device or in this tab, as far as anybody can tell without asking. */
export const storedSession = (): StoredSession | null => readSession(memberSessionStorage.getItem(SESSION_KEY));

/** The same in the account's own words. */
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

/** Clocks differ, so the device counts from now on by its own. */
export function keepRenewed(session: StoredSession): void {
  const seconds = numberOf(recordOf(session).expires_in, 3600);
  const expires_at = Math.floor(Date.now() / 1000) + seconds;
  memberSessionStorage.setItem(SESSION_KEY, JSON.stringify({ ...session, expires_at }));
}

/** What a mailed link or a provider's page needs to bring the member back stays. */
export function forgetSession(): void {
  for (const store of [deviceStore, tabStore]) {
    for (const key of store.keys()) {
      if (key === SESSION_KEY || (key.startsWith(`${SESSION_KEY}-`) && key !== VERIFIER_KEY)) store.remove(key);
    }
  }
}

/** Whoever has signed in meanwhile stays. */
export function endRefusedSession({ access_token }: StoredSession): void {
  if (storedSession()?.access_token !== access_token) return;
  forgetSession();
  tellPage(SESSION_KEY);
}

export const forgetVerifier = (): void => memberSessionStorage.remove(VERIFIER_KEY);

/** Asks for a link by mail. One that was refused leaves the link before it as good as it was. */
export async function askForLink<Answer extends { error: unknown }>(ask: () => Promise<Answer>): Promise<Answer> {
  const before = memberSessionStorage.getItem(VERIFIER_KEY);
  const answer = await ask();
  if (answer.error && before !== null) memberSessionStorage.setItem(VERIFIER_KEY, before);
  return answer;
}

/** How long the next session is to last: beyond this tab, or only as long as it. */
export const chooseToStay = (remember: boolean): boolean => deviceStore.write(REMEMBER_KEY, String(remember));

/** False in a browser that was told to keep nothing for this site: nobody can stay signed in there. */
export const keepsSessions = (): boolean =>
  [deviceStore, tabStore].some((store) => store.write(PROBE, "") && store.remove(PROBE));

const PROBE = "rerozora.auth.probe";

/**
 * The session of somebody who has just logged out, on its way to the sign-in page, which tells the service. No link
 * from elsewhere can leave it there.
 */
const LEFT_KEY = "rerozora.auth.left";

export const handOverLeft = (session: StoredSession): boolean => writeJson(tabStore, LEFT_KEY, session);

export const hasLeft = (): boolean => tabStore.read(LEFT_KEY) !== null;

export function takeLeft(): StoredSession | null {
  const session = readSession(tabStore.read(LEFT_KEY));
  tabStore.remove(LEFT_KEY);
  return session;
}
