import type { Tool, ToolHandlers } from "../../app/tool";
import { start } from "../../tools/start";
import type { PreviewModel } from "../preview-model";
import { AI_SETTINGS } from "./ai-settings";
import { offlineModels } from "./models";
import { offlinePersona } from "./persona";
import { LOCAL_PICTURES } from "./pictures";
import { previewLab } from "./preview-lab";
import { localSampling } from "./sampling";
import { storyManagement } from "./story-management";
import { offlineWorldBible } from "./world-bible";

/** The tools that an offline chat adds, or has in place of the usual ones. */
export const offlineTools = (model: PreviewModel): readonly (Tool | ToolHandlers)[] => [
  ...AI_SETTINGS,
  offlineModels,
  localSampling,
  offlinePersona,
  LOCAL_PICTURES,
  offlineWorldBible,
  ...storyManagement(model),
  previewLab(model),
  { actions: { play: ({ navigate }) => navigate(start.route) } },
];
