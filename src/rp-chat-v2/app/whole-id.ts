import type { ActionArguments } from "./tool";

/** Puts an id together again that was split at a colon. Characters from the library have such ids. */
export const wholeId = ([first, rest]: ActionArguments): string => (rest ? `${first}:${rest}` : first);
