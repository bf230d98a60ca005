import { messageOf } from "./read";

/**
 * Why something failed, in the service's own words. A lost connection has none, only the browser's, which say nothing
 * to a member ("Failed to fetch").
 */
export const reasonOf = (failure: unknown, otherwise: string): string =>
  isLostConnection(failure) ? otherwise : messageOf(failure, otherwise);

/** Some clients hand the browser's failure on as a text. */
export const isLostConnection = (failure: unknown): boolean =>
  failure instanceof TypeError || messageOf(failure, "").startsWith("TypeError: ");
