import { withTimeout } from "../../kit/wait";

/** For sign-in and other quick calls: after this long without an answer, the service counts as unreachable. */
export const QUICK_CALL_TIMEOUT = 15_000;

/**
 * Once an answer has begun, it may take long, since a line can be slow and a story long. But no single pause in the
 * answer may be longer than this.
 */
const READ_TIMEOUT = 30_000;

/**
 * Sends a request and reads the whole answer. Fails if the answer doesn't begin within `ms`, or if it stops halfway.
 */
export async function fetchWithTimeout(ms: number, input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const controller = new AbortController();
  const giveUp = (): never => {
    const reason = new DOMException("The service did not answer in time.", "TimeoutError");
    controller.abort(reason);
    throw reason;
  };
  const answer = await withTimeout(fetch(input, { ...init, signal: controller.signal }), ms, giveUp);
  if (!answer.body) return answer;
  const reader = answer.body.getReader();
  const parts: Uint8Array[] = [];
  for (;;) {
    const { done, value } = await withTimeout(reader.read(), READ_TIMEOUT, giveUp);
    // With some statuses (such as 204), `Response` throws if it is given a body, even an empty one.
    if (done) return new Response(parts.length > 0 ? joinParts(parts) : null, answer);
    parts.push(value);
  }
}

/** Joined by hand because a `Blob` is slow: the browser passes each one through another process. */
function joinParts(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const all = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const part of parts) {
    all.set(part, at);
    at += part.length;
  }
  return all;
}
