import type { Actions } from "../call";

/** Every server function by its full name; each file lists its actions, "" being a call without one. */
export const functions: Record<string, Actions> = {};
