import { showTextAction } from "../../app/text-action";
import type { ToolHandlers } from "../../app/tool";

/** Explains why the sample story can't detect dates or holidays. */
export const offlineWorldBible: ToolHandlers = {
  actions: {
    "detect-dates": showTextAction(
      "Detect story dates",
      "The canonical synthetic transcript has a known time phase but no absolute calendar date. No date was invented.",
    ),
    holidays: showTextAction(
      "Holiday refresh · mock only",
      "No verified holiday region or calendar service is connected. No holidays were added. The real holiday workflow requires isolated backend integration.",
    ),
  },
};
