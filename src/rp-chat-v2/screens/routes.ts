import type { Screens } from "../app-types";

export const SCREENS: Screens = {};
