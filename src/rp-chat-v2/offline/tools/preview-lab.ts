import { beginSlowAction } from "../../app/slow-action";
import type { Tool } from "../../app/tool";
import { previewTools } from "../../tools/preview-tools";
import type { PreviewModel } from "../preview-model";

/** The tool for trying out failures, and for working out facts that are still missing after one. */
export const previewLab = (model: PreviewModel): Tool => ({
  ...previewTools,
  parent: "chat",
  actions: {
    async "retry-derivation"(app) {
      const started = beginSlowAction(app);
      await model.deriveMissingFacts();
      started.finish("Local continuity queue processed");
    },
  },
});
