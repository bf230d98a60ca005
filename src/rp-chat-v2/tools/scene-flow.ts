/*
 * Shows a form for one setting, how the scene flows, with "Automatic" as its one choice.
 * Submitting it hands the changed field to the shared `writeSettings`, which merges it into the
 * story's settings.
 */
import { note } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { fields, toolForm } from "../app/form-fields";
import type { Tool } from "../app/tool";
import { type SettingRows, writeSettings } from "./settings";

/**
 * The row's name is the key in the story's settings, and `SettingRows` makes the compiler refuse a
 * key that they don't have.
 */
const FLOW: SettingRows = [{ name: "flow", label: "Scene Flow", as: ["Automatic"] }];

const flowScreen = (): Markup =>
  toolForm(
    "flow",
    html`${fields(FLOW)}${note(
      "Automatic lets relevant AI characters participate naturally in one flowing reply, then returns control to you. Only the source-audited Automatic option is exposed here.",
    )}`,
  );

export const sceneFlow: Tool = {
  route: "flow",
  title: "Scene Flow",
  subtitle: "Choose how your scene and story progress.",
  parent: "group/story",
  icon: "story_progression",
  screen: flowScreen,
  forms: { flow: writeSettings },
};
