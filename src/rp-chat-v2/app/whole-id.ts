import type { ActionArguments } from "./tool";

/** Ids may hold colons themselves; a character from the library has one. */
export const wholeId = ([first, rest]: ActionArguments): string => (rest ? `${first}:${rest}` : first);
