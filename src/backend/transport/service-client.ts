import { GoTrueClient } from "@supabase/auth-js";
import { PostgrestClient } from "@supabase/postgrest-js";
import type { Connection } from "../connection";
import { isRefusal } from "./member-check";
import { fetchWithin, PATIENCE } from "./patience";
import { memberSessionStorage, SESSION_KEY, storedSession } from "./session-storage";
import { type Tokens, tokensOver } from "./tokens";

/**
 * The official client, put together from the parts that every page needs. Channels and functions come where a page asks
 * for them (`live-parts.ts`).
 */
export interface ServiceClient extends Pick<PostgrestClient, "from" | "rpc"> {
  readonly auth: GoTrueClient;
  /** Which service it speaks to, as the official client says it. */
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
    // The session takes up the code itself, once it has left the address.
    detectSessionInUrl: false,
    flowType: "pkce",
    fetch: authFetch,
  });
  const tokens = tokensOver(connection);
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
 * The client library takes an answer that it doesn't know for the end of the session, and a refusal for the end of
 * whichever session is stored by then. Only a refusal of that very one may be it; anything else reaches it as a service
 * that is down for the moment.
 */
const authFetch: typeof fetch = async (input, init) => {
  const answer = await fetchWithin(PATIENCE, input, init);
  const { pathname, search } = new URL(String(input));
  if (pathname.endsWith("/signup")) return withReason(answer);
  const isUnknown = search.includes("grant_type=refresh_token") && !isRefusal(answer);
  const asked = new Headers(init?.headers).get("Authorization");
  const isOver = pathname.endsWith("/user") && asked !== `Bearer ${storedSession()?.access_token}`;
  return answer.ok || !(isUnknown || isOver) ? answer : new Response(answer.body, { status: 503 });
};

/**
 * What the database has against a new member, a public handle that is taken for example, the service hands on as a
 * fault of its own. Of a fault the client library reads no word.
 */
async function withReason(answer: Response): Promise<Response> {
  if (answer.status !== 500) return answer;
  const text = await answer.text();
  const isReason = /database error saving new user/i.test(text);
  return new Response(text, { status: isReason ? 422 : 500, headers: answer.headers });
}

/** Calls carry the member's token of the moment, or the public key where nobody is signed in. */
const fetchAsMember =
  (tokens: Tokens, publicKey: string): typeof fetch =>
  async (input, init) => {
    const send = (token: string) => {
      const headers = new Headers(init?.headers);
      headers.set("apikey", publicKey);
      headers.set("Authorization", `Bearer ${token}`);
      return fetchWithin(2 * PATIENCE, input, { ...init, headers }).catch(onceOnly);
    };
    const session = await tokens.current();
    const answer = await send(session?.access_token ?? publicKey);
    const renewed = answer.status === 401 && session && (await tokens.renewed(session));
    return servicesOwn(renewed ? await send(renewed.access_token) : answer);
  };

/**
 * The service itself answers in JSON, and says with 500 what went wrong. The client library would hand on anything else
 * as its words, though nobody knows what has become of the call.
 */
function servicesOwn(answer: Response): Response {
  const { ok, status, headers } = answer;
  const kind = headers.get("content-type") ?? "";
  const isOwn = status <= 500 && !kind.includes("html") && (ok || kind.includes("json"));
  if (!isOwn) throw new TypeError("Failed to fetch: a gateway answered in the service's place.");
  return answer;
}

/** The client library asks again after most failures, and would wait as long each time. */
function onceOnly(failure: unknown): never {
  const isLate = failure instanceof DOMException && failure.name === "TimeoutError";
  throw isLate ? new DOMException(failure.message, "AbortError") : failure;
}
