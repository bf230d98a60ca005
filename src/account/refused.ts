import { SIGN_IN_FIRST } from "../backend/transport/session";
import { messageOf, recordOf } from "../kit/read";

/**
 * Whether the service itself turned a call down, so that nothing was done. After any other failure (no connection, a
 * server that broke, an answer that got lost) nobody knows, and the member must not be told that it is safe to repeat.
 */
export function wasRefused(failure: unknown): boolean {
  const { status, code } = recordOf(failure);
  if (typeof status === "number") return status >= 400 && status < 500;
  return (typeof code === "string" && code !== "") || messageOf(failure, "") === SIGN_IN_FIRST;
}

/**
 * Whether it said no to the request itself, whoever asks and however often. Other refusals say who may ask, or when.
 */
export const refusedTheRequest = (failure: unknown): boolean => OF_THE_REQUEST.has(recordOf(failure).status);

const OF_THE_REQUEST = new Set<unknown>([400, 404, 409, 410, 422]);
