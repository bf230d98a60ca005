import { AuthRetryableFetchError, type User } from "@supabase/auth-js";
import { isRecord } from "../../kit/read";
import type { Connection } from "../connection";
import { fetchWithTimeout, QUICK_CALL_TIMEOUT } from "./fetch-timeout";

/** Temporary refusals (timeout, too early, too many requests): they say nothing about the member. */
const LATER = [408, 425, 429];

/** Whether the service itself has refused a request. An error page of a gateway or a broken server isn't a refusal. */
export const isRefusal = ({ status, headers }: Response): boolean =>
  status >= 400 && status < 500 && !LATER.includes(status) && (headers.get("content-type") ?? "").includes("json");

/** Asks the server whose token this is. Null if the server refuses the token. Throws if it gives no clear answer. */
export async function memberOf({ url, publicKey }: Connection, token: string): Promise<User | null> {
  const answer = await fetchWithTimeout(QUICK_CALL_TIMEOUT, `${url}/auth/v1/user`, {
    headers: { apikey: publicKey, Authorization: `Bearer ${token}` },
  });
  if (isRefusal(answer)) return null;
  const body: unknown = await answer.json().catch(() => null);
  if (answer.ok && isRecord(body) && typeof body.id === "string") return body as unknown as User;
  throw new AuthRetryableFetchError("The account service did not say who is signed in.", answer.status);
}
