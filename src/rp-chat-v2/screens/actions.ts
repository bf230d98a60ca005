/*
 * Joins the action tables of the separate areas into a single one.
 */
import { CONTINUITY_ACTIONS } from "../actions/continuity";
import { MANAGEMENT_ACTIONS } from "../actions/copies-and-settings";
import { IMPORT_ACTIONS } from "../actions/imports";
import { COMMAND_ACTIONS } from "../actions/next-reply";
import { PERSONA_ACTIONS } from "../actions/persona";
import { PICTURE_ACTIONS } from "../actions/pictures";
import { SCENE_ACTIONS } from "../actions/scene-and-time";
import { RECORD_ACTIONS } from "../actions/story-records";
import type { Actions } from "../app-types";

/**
 * Later tables win: if two of them had an action of the same name, the one spread further down
 * would replace the other.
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
