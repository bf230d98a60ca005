import { withTimeout } from "../../kit/wait";

/** Signing in and whatever else is answered at once: a service that says nothing for so long can't be reached. */
export const PATIENCE = 15_000;

/**
 * A request that ends when nothing is heard for so long. Once the answer has begun it may take its time: a line can be
 * slow and a story long.
 */
export function fetchWithin(ms: number, input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const silence = new AbortController();
  return withTimeout(fetch(input, { ...init, signal: silence.signal }), ms, (): never => {
    const reason = new DOMException("The service did not answer in time.", "TimeoutError");
    silence.abort(reason);
    throw reason;
  });
}
