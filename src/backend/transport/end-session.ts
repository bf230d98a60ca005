import { isRecord } from "../../kit/read";
import type { Connection } from "../connection";
import type { StoredSession } from "./session-storage";

export type SignOutScope = "global" | "local";

/** A member who signs in again has to wait until the old session has ended, but no longer than this. */
const SIGN_OUT_TIMEOUT = 5_000;

/**
 * Ends a session on the server after this device has forgotten it. If its token has expired, the token is renewed for
 * this. Returns true only if the server confirms the end.
 */
export async function endSessionOnServer(
  { url, publicKey }: Pick<Connection, "url" | "publicKey">,
  { access_token, refresh_token }: StoredSession,
  scope: SignOutScope,
): Promise<boolean> {
  const signal = AbortSignal.timeout(SIGN_OUT_TIMEOUT);
  const post = (path: string, token: string, body?: string) =>
    fetch(`${url}/auth/v1/${path}`, {
      method: "POST",
      headers: { apikey: publicKey, Authorization: `Bearer ${token}`, "Content-Type": "application/json" },
      body,
      signal,
      keepalive: true,
    });
  const isEnded = async (token: string) => (await post(`logout?scope=${scope}`, token)).ok;
  try {
    if (await isEnded(access_token)) return true;
    const renewal = await post("token?grant_type=refresh_token", publicKey, JSON.stringify({ refresh_token }));
    const renewed: unknown = await renewal.json();
    return isRecord(renewed) && typeof renewed.access_token === "string" && (await isEnded(renewed.access_token));
  } catch {
    return false;
  }
}
