import { messageOf, recordOf } from "./read";

/**
 * Why something failed, in the service's own words. A lost connection has none, only the browser's, which say nothing
 * to a member ("Failed to fetch").
 */
export const reasonOf = (failure: unknown, otherwise: string): string =>
  isLostConnection(failure) ? otherwise : messageOf(failure, otherwise);

/** The same where it stands after "… failed: ", or by itself. */
export const causeOf = (failure: unknown, otherwise: string): string =>
  isLostConnection(failure) ? "No connection." : messageOf(failure, otherwise);

/**
 * The browser's failures, and what the client library and the bundler make of them. Some callers hand them on
 * as a text.
 */
const LOST = /^(TypeError|TimeoutError|AbortError|AuthRetryableFetchError|Unable to preload CSS)\b/;

export const isLostConnection = (failure: unknown): boolean =>
  (failure instanceof Error && LOST.test(failure.name)) || LOST.test(messageOf(failure, ""));

/** Whether nothing is known of what was asked for: no answer came, or only that the service is in trouble. */
export function isUnanswered(failure: unknown): boolean {
  const { status } = recordOf(failure);
  return isLostConnection(failure) || (typeof status === "number" && status >= 500);
}
