import { SIGN_IN_FIRST } from "../backend/transport/session";
import { messageOf, recordOf } from "../kit/read";

/**
 * Whether the service itself refused a call, so that nothing was done. After any other failure (no connection, a broken
 * server, a lost answer) the call may have been done, and the member must not be told that it is safe to repeat it.
 */
export function wasRefused(failure: unknown): boolean {
  const { status, code } = recordOf(failure);
  if (typeof status === "number") return status >= 400 && status < 500;
  return (typeof code === "string" && code !== "") || messageOf(failure, "") === SIGN_IN_FIRST;
}

/**
 * Whether the service refused the request as such: it would do so for everybody and at any time. Other refusals depend
 * on who asks, or when.
 */
export const refusedTheRequest = (failure: unknown): boolean => OF_THE_REQUEST.has(recordOf(failure).status);

const OF_THE_REQUEST = new Set<unknown>([400, 404, 409, 410, 422]);
