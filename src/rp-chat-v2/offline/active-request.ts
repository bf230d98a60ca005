import type { RunningRequest } from "../model/types";

/** The one request that runs. */
export interface ActiveRequest extends RunningRequest {
  /** The opening of a story that it belongs to. */
  readonly epoch: number;
  readonly abort: AbortController;
  /** It was ended because it took too long. */
  timeout: boolean;
}

/**
 * What the work comes to. Fails as soon as the request is ended or its time is up; the work then goes on for nobody.
 */
export async function whileActive<Result>(
  request: ActiveRequest,
  ms: number,
  work: () => Promise<Result>,
): Promise<Result> {
  const { abort } = request;
  const ended = new Promise<never>((_done, fail) => {
    const end = () => fail(new Error(request.timeout ? "Request timed out" : "Request cancelled"));
    abort.signal.addEventListener("abort", end, { once: true });
  });
  const timer = setTimeout(() => {
    request.timeout = true;
    abort.abort();
  }, ms);
  try {
    return await Promise.race([work(), ended]);
  } finally {
    clearTimeout(timer);
  }
}
