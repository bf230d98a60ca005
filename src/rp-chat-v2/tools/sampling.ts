/*
 * Draws the form for temperature and Top P from the story's settings, and hands what is submitted
 * to `writeSettings`.
 */
import { note } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { fields, toolForm } from "../app/form-fields";
import type { Tool } from "../app/tool";
import { type SettingRows, writeSettings } from "./settings";

/**
 * The limits guide the number fields, and the note on the screen leaves the final word to the
 * server. With a step of 0.1, 0.7 fits and 0.75 doesn't. Top P starts at 0.1, so 0 is outside its
 * range.
 */
export const SAMPLING: SettingRows = [
  { name: "temperature", label: "Temperature", as: "number", extra: { min: 0, max: 2, step: 0.1 } },
  { name: "topP", label: "Top P", as: "number", extra: { min: 0.1, max: 1, step: 0.1 } },
];

const samplingScreen = ({ model }: RpChatApp): Markup =>
  toolForm(
    "advanced",
    html`
      ${fields(SAMPLING, model.data.settings)}
      ${note("The server validates sampling settings and applies the allowed limits for your account.")}
    `,
  );

export const sampling: Tool = {
  route: "advanced",
  title: "Advanced Generation Settings",
  subtitle: "Fine-tune generation preferences.",
  parent: "group/ai",
  icon: "preferences",
  screen: samplingScreen,
  forms: { advanced: writeSettings },
};
