import type { FormRows } from "../app/form-fields";
import type { FormWriter } from "../app/tool";
import type { RpSettings } from "../model/story-data";

/** The rows of a form for settings. A row for a setting that stories don't store doesn't compile. */
export type SettingRows = FormRows<keyof RpSettings>;

/** The values to which a reset returns. Generation can be reset on its own. */
export const GENERATION_DEFAULTS = {
  length: "Dynamic",
  creativity: "Balanced",
  variety: "Balanced",
  model: "fixture-default",
  temperature: "0.7",
  topP: "0.9",
};
export const PRESENTATION_DEFAULTS = { pov: "My POV", grammar: "Third person" };

/** The same perspective is stored as "Other Side" or, by an older screen, as "Other Side POV". */
export const isSamePov = (one: string, other: string): boolean => bare(one) === bare(other);
const bare = (pov: string): string => pov.replace(/ POV$/, "");

/** Saves every form whose fields are settings of the story. */
export const writeSettings: FormWriter = ({ model }, _values, changes) => {
  const { settings } = model.data;
  model.data.settings = { ...settings, ...changes };
  model.log("RP settings", settings, model.data.settings);
};
