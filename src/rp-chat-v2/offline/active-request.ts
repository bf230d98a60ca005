import type { RunningRequest } from "../model/types";

/** The request that is running. There is only one at a time. */
export interface ActiveRequest extends RunningRequest {
  /** The controller's `epoch` when the request began. If it has changed since, another story is open. */
  readonly epoch: number;
  readonly abort: AbortController;
  /** True if the request was ended because it took too long. */
  timedOut: boolean;
}

/**
 * Returns the result of the work. Fails as soon as the request is cancelled or takes too long. The work itself can't be
 * stopped, but its result is ignored then.
 */
export async function whileActive<Result>(
  request: ActiveRequest,
  ms: number,
  work: () => Promise<Result>,
): Promise<Result> {
  const { abort } = request;
  const ended = new Promise<never>((_done, fail) => {
    const end = () => fail(new Error(request.timedOut ? "Request timed out" : "Request cancelled"));
    abort.signal.addEventListener("abort", end, { once: true });
  });
  const timer = setTimeout(() => {
    request.timedOut = true;
    abort.abort();
  }, ms);
  try {
    return await Promise.race([work(), ended]);
  } finally {
    clearTimeout(timer);
  }
}
