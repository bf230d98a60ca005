import { AuthRetryableFetchError, type User } from "@supabase/auth-js";
import { isRecord } from "../../kit/read";
import type { Connection } from "../connection";
import { fetchWithin, PATIENCE } from "./patience";

/** Said for the moment only: nothing about the member follows from these. */
const LATER = [408, 425, 429];

/** Whether the service itself has turned a request down. A gateway's page or a broken server has refused nobody. */
export const isRefusal = ({ status, headers }: Response): boolean =>
  status >= 400 && status < 500 && !LATER.includes(status) && (headers.get("content-type") ?? "").includes("json");

/** Whose token this is; null when the server refuses it. Without its word this fails. */
export async function memberOf({ url, publicKey }: Connection, token: string): Promise<User | null> {
  const answer = await fetchWithin(PATIENCE, `${url}/auth/v1/user`, {
    headers: { apikey: publicKey, Authorization: `Bearer ${token}` },
  });
  if (isRefusal(answer)) return null;
  const said: unknown = await answer.json().catch(() => null);
  if (answer.ok && isRecord(said) && typeof said.id === "string") return said as unknown as User;
  throw new AuthRetryableFetchError("The account service did not say who is signed in.", answer.status);
}
