import { startedHere } from "../../app/started-here";
import type { Tool } from "../../app/tool";
import { previewTools } from "../../tools/preview-tools";
import type { PreviewModel } from "../preview-model";

/** Where the member makes things go wrong, and lets the story catch up with itself. */
export const previewLab = (model: PreviewModel): Tool => ({
  ...previewTools,
  parent: "chat",
  actions: {
    async "retry-derivation"(app) {
      const started = startedHere(app);
      await model.catchUp();
      started.finish("Local continuity queue processed");
    },
  },
});
