import { AuthRetryableFetchError } from "@supabase/auth-js";
import { oneTabAtATime } from "../../kit/one-tab";
import type { Connection } from "../connection";
import { fetchWithTimeout, QUICK_CALL_TIMEOUT } from "./fetch-timeout";
import { isRefusal } from "./member-check";
import { endRefusedSession, keepRenewed, readSession, type StoredSession, storedSession } from "./session-storage";

/**
 * The stored session with a valid token. If the service refuses to renew a session, it has ended and is forgotten. If
 * the service can't be reached, `current` and `renew` fail, and the next call tries again at once.
 */
export interface Tokens {
  /** The stored session if its token needs no renewal, otherwise null. Never waits. */
  validSession(): StoredSession | null;
  /** Renews the token if needed. Null if nobody is signed in, or if another member signed in during the renewal. */
  current(): Promise<StoredSession | null>;
  /** The same member's session with a new token, after the service has refused this one. Null if there is none. */
  renew(refused: StoredSession): Promise<StoredSession | null>;
}

/**
 * A token is renewed when less than this is left. Below 90 seconds, the client library would renew it by itself, and
 * would keep trying for long.
 */
const RENEW_BEFORE = 100_000;

const timeLeft = ({ expires_at }: StoredSession): number => expires_at * 1000 - Date.now();
const isValid = (session: StoredSession): boolean => timeLeft(session) > RENEW_BEFORE;

export function createTokens({ url, publicKey }: Connection): Tokens {
  let renewing: Promise<void> | null = null;

  async function requestRenewal(old: StoredSession): Promise<void> {
    // If two tabs renew at the same time, the second finds that the first has done it.
    const isStored = () => storedSession()?.refresh_token === old.refresh_token;
    if (!isStored()) return;
    const answer = await fetchWithTimeout(QUICK_CALL_TIMEOUT, `${url}/auth/v1/token?grant_type=refresh_token`, {
      method: "POST",
      headers: { apikey: publicKey, Authorization: `Bearer ${publicKey}`, "Content-Type": "application/json" },
      body: JSON.stringify({ refresh_token: old.refresh_token }),
    });
    const session = answer.ok ? readSession(await answer.text()) : null;
    // A session that has ended or been replaced in the meantime must not come back.
    if (!isStored()) return;
    if (session) keepRenewed(session);
    else if (isRefusal(answer)) endRefusedSession(old);
    else throw new AuthRetryableFetchError("The account service could not renew the session.", answer.status);
  }

  async function renew(refused: StoredSession): Promise<StoredSession | null> {
    renewing ??= oneTabAtATime("rerozora.auth.renewal", () => requestRenewal(refused)).finally(() => {
      renewing = null;
    });
    await renewing;
    const stored = storedSession();
    return stored?.user.id === refused.user.id && stored.access_token !== refused.access_token ? stored : null;
  }

  function validSession(): StoredSession | null {
    const stored = storedSession();
    return stored && isValid(stored) ? stored : null;
  }

  async function current(): Promise<StoredSession | null> {
    const stored = storedSession();
    if (!stored || isValid(stored)) return stored;
    try {
      await renew(stored);
    } catch (failure) {
      if (timeLeft(stored) <= 0) throw failure;
    }
    const session = storedSession();
    return session?.user.id === stored.user.id ? session : null;
  }

  return { validSession, current, renew };
}
