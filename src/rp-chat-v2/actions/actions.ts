/*
 * Merges the action tables of the feature modules into one, from action name to handler.
 */
import type { Actions } from "../app/app-types";
import { CONTINUITY_ACTIONS } from "./continuity";
import { MANAGEMENT_ACTIONS } from "./copies-and-settings";
import { IMPORT_ACTIONS } from "./imports";
import { COMMAND_ACTIONS } from "./next-reply";
import { PERSONA_ACTIONS } from "./persona";
import { PICTURE_ACTIONS } from "./pictures";
import { RECORD_ACTIONS } from "./records";
import { SCENE_ACTIONS } from "./scene-and-time";

/**
 * When two tables share a name, the later spread wins, so names must differ.
 */
export const ACTIONS: Actions = {
  ...PICTURE_ACTIONS,
  ...CONTINUITY_ACTIONS,
  ...MANAGEMENT_ACTIONS,
  ...RECORD_ACTIONS,
  ...SCENE_ACTIONS,
  ...PERSONA_ACTIONS,
  ...COMMAND_ACTIONS,
  ...IMPORT_ACTIONS,
};
