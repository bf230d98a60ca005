import { messageOf, recordOf } from "./read";

/**
 * Why something failed, in the service's own words. A lost connection has only the browser's message ("Failed to
 * fetch"), which tells members nothing, so `otherwise` is used instead.
 */
export const reasonOf = (failure: unknown, otherwise: string): string =>
  isLostConnection(failure) ? otherwise : messageOf(failure, otherwise);

/** The same where the reason follows "… failed: " or is shown by itself. A lost connection reads "No connection." */
export const causeOf = (failure: unknown, otherwise: string): string =>
  isLostConnection(failure) ? "No connection." : messageOf(failure, otherwise);

/**
 * How browsers, the client library and the bundler name the error of a lost connection. Some callers pass errors on as
 * text, so the name may also be at the start of a message.
 */
const LOST = /^(TypeError|TimeoutError|AbortError|AuthRetryableFetchError|Unable to preload CSS)\b/;

export const isLostConnection = (failure: unknown): boolean =>
  (failure instanceof Error && LOST.test(failure.name)) || LOST.test(messageOf(failure, ""));

/** Whether the service may have done what was asked all the same: no answer came, or only a server error. */
export function isUnanswered(failure: unknown): boolean {
  const { status } = recordOf(failure);
  return isLostConnection(failure) || (typeof status === "number" && status >= 500);
}
