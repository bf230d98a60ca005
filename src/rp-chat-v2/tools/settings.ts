import type { FormWriter } from "../app/tool";

/** For every form whose fields are settings of the story. */
export const writeSettings: FormWriter = ({ model }, _values, changes) => {
  const { settings } = model.data;
  model.set("settings", { ...settings, ...changes });
  model.log("RP settings", settings, model.data.settings);
};
