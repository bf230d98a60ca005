import { GoTrueClient } from "@supabase/auth-js";
import { PostgrestClient } from "@supabase/postgrest-js";
import type { Connection } from "../connection";
import { fetchWithTimeout, QUICK_CALL_TIMEOUT } from "./fetch-timeout";
import { isRefusal } from "./member-check";
import { memberSessionStorage, SESSION_KEY, storedSession } from "./session-storage";
import { createTokens, type Tokens } from "./tokens";

/**
 * The official client, reduced to what every page needs. Pages that need channels and functions load them
 * (`live-parts.ts`).
 */
export interface ServiceClient extends Pick<PostgrestClient, "from" | "rpc"> {
  readonly auth: GoTrueClient;
  /** The service's address, under the name that the official client gives it. */
  readonly supabaseUrl: string;
}

export function serviceClient(connection: Connection) {
  const { url, publicKey } = connection;
  const auth = new GoTrueClient({
    url: `${url}/auth/v1`,
    headers: { apikey: publicKey, Authorization: `Bearer ${publicKey}` },
    storageKey: SESSION_KEY,
    storage: memberSessionStorage,
    persistSession: true,
    // `tokens.ts` renews the session when a call needs it.
    autoRefreshToken: false,
    // `return-code.ts` has already removed the code from the address, and `MemberSession` uses it.
    detectSessionInUrl: false,
    flowType: "pkce",
    fetch: authFetch,
  });
  const tokens = createTokens(connection);
  const asMember = fetchAsMember(tokens, publicKey);
  const tables = new PostgrestClient(`${url}/rest/v1`, { fetch: asMember });
  const client: ServiceClient = {
    auth,
    supabaseUrl: url,
    from: tables.from.bind(tables),
    rpc: tables.rpc.bind(tables),
  };
  return { client, tokens, asMember };
}

/**
 * The client library ends the stored session in two cases too many: if it doesn't understand the answer to a renewal,
 * and if a session is refused that another one has replaced since. In both cases it gets a 503 here, which means that
 * the service is down for the moment.
 */
const authFetch: typeof fetch = async (input, init) => {
  const answer = await fetchWithTimeout(QUICK_CALL_TIMEOUT, input, init);
  const { pathname, search } = new URL(String(input));
  if (pathname.endsWith("/signup")) return withReason(answer);
  const isUnknown = search.includes("grant_type=refresh_token") && !isRefusal(answer);
  const asked = new Headers(init?.headers).get("Authorization");
  const isOutdated = pathname.endsWith("/user") && asked !== `Bearer ${storedSession()?.access_token}`;
  return answer.ok || !(isUnknown || isOutdated) ? answer : new Response(answer.body, { status: 503 });
};

/**
 * If the database rejects a new member, for example because their handle is taken, the service reports a server error
 * (500). The client library doesn't read the text of a 500, so the status is changed to 422.
 */
async function withReason(answer: Response): Promise<Response> {
  if (answer.status !== 500) return answer;
  const text = await answer.text();
  const isReason = /database error saving new user/i.test(text);
  return new Response(text, { status: isReason ? 422 : 500, headers: answer.headers });
}

/** Sends requests with the signed-in member's current token, or with the public key if nobody is signed in. */
const fetchAsMember =
  (tokens: Tokens, publicKey: string): typeof fetch =>
  async (input, init) => {
    const send = (token: string) => {
      const headers = new Headers(init?.headers);
      headers.set("apikey", publicKey);
      headers.set("Authorization", `Bearer ${token}`);
      return fetchWithTimeout(2 * QUICK_CALL_TIMEOUT, input, { ...init, headers }).catch(preventRepeat);
    };
    const session = await tokens.current();
    const answer = await send(session?.access_token ?? publicKey);
    const renewed = answer.status === 401 && session && (await tokens.renew(session));
    return requireServiceAnswer(renewed ? await send(renewed.access_token) : answer);
  };

/**
 * Throws if a gateway has answered instead of the service, which always answers in JSON and with no status above 500.
 * The client library would report the gateway's page as a refusal, although the call may have been done.
 */
function requireServiceAnswer(answer: Response): Response {
  const { ok, status, headers } = answer;
  const kind = headers.get("content-type") ?? "";
  const isOwn = status <= 500 && !kind.includes("html") && (ok || kind.includes("json"));
  if (!isOwn) throw new TypeError("Failed to fetch: a gateway answered in the service's place.");
  return answer;
}

/**
 * The client library repeats a request after most failures, and the member would wait for each timeout. It doesn't
 * repeat one after an `AbortError`.
 */
function preventRepeat(failure: unknown): never {
  const isLate = failure instanceof DOMException && failure.name === "TimeoutError";
  throw isLate ? new DOMException(failure.message, "AbortError") : failure;
}
