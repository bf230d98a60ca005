import type { Actions } from "../app-types";

export const ACTIONS: Actions = {};
