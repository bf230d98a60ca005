import { messageOf } from "../kit/read";

/**
 * Why something failed, in the service's own words. A lost connection has none, only the browser's, which say nothing
 * to a member ("Failed to fetch").
 */
export const reasonOf = (failure: unknown, otherwise: string): string =>
  failure instanceof TypeError ? otherwise : messageOf(failure, otherwise);
