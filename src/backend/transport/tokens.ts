import { AuthRetryableFetchError } from "@supabase/auth-js";
import { oneTabAtATime } from "../../kit/one-tab";
import type { Connection } from "../connection";
import { isRefusal } from "./member-check";
import { fetchWithin, PATIENCE } from "./patience";
import { endRefusedSession, keepRenewed, readSession, type StoredSession, storedSession } from "./session-storage";

/**
 * The stored session with a token that is good. A session that the service refuses to renew has ended, and is
 * forgotten. Where the service can't be reached both fail, and the next call tries again at once.
 */
export interface Tokens {
  /** The one that needs no renewal, without waiting. */
  good(): StoredSession | null;
  /** Null when nobody is signed in, or somebody else has come while the token was renewed. */
  current(): Promise<StoredSession | null>;
  /** The same member's session with another token, after this one was refused. */
  renewed(refused: StoredSession): Promise<StoredSession | null>;
}

/** The client library would try by itself, and for long, to renew what is left for less than 90 seconds. */
const IN_TIME = 100_000;

const timeLeft = ({ expires_at }: StoredSession): number => expires_at * 1000 - Date.now();
const isGood = (session: StoredSession): boolean => timeLeft(session) > IN_TIME;

export function tokensOver({ url, publicKey }: Connection): Tokens {
  let renewing: Promise<void> | null = null;

  async function renew(old: StoredSession): Promise<void> {
    // Two windows that wake up together: the second finds the first one's session.
    const isStored = () => storedSession()?.refresh_token === old.refresh_token;
    if (!isStored()) return;
    const answer = await fetchWithin(PATIENCE, `${url}/auth/v1/token?grant_type=refresh_token`, {
      method: "POST",
      headers: { apikey: publicKey, Authorization: `Bearer ${publicKey}`, "Content-Type": "application/json" },
      body: JSON.stringify({ refresh_token: old.refresh_token }),
    });
    const session = answer.ok ? readSession(await answer.text()) : null;
    // Whoever has left meanwhile stays away.
    if (!isStored()) return;
    if (session) keepRenewed(session);
    else if (isRefusal(answer)) endRefusedSession(old);
    else throw new AuthRetryableFetchError("The account service could not renew the session.", answer.status);
  }

  async function renewed(refused: StoredSession): Promise<StoredSession | null> {
    renewing ??= oneTabAtATime("rerozora.auth.renewal", () => renew(refused)).finally(() => {
      renewing = null;
    });
    await renewing;
    const stored = storedSession();
    return stored?.user.id === refused.user.id && stored.access_token !== refused.access_token ? stored : null;
  }

  function good(): StoredSession | null {
    const stored = storedSession();
    return stored && isGood(stored) ? stored : null;
  }

  async function current(): Promise<StoredSession | null> {
    const stored = storedSession();
    if (!stored || isGood(stored)) return stored;
    try {
      await renewed(stored);
    } catch (failure) {
      if (timeLeft(stored) <= 0) throw failure;
    }
    const session = storedSession();
    return session?.user.id === stored.user.id ? session : null;
  }

  return { good, current, renewed };
}
