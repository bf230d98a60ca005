import { says } from "../../app/says";
import type { Tool } from "../../app/tool";
import { worldBible } from "../../tools/world-bible";

/** No calendar is connected here, and the made-up story has no dates: both buttons say so. */
export const offlineWorldBible: Tool = {
  ...worldBible,
  actions: {
    "detect-dates": says(
      "Detect story dates",
      "The canonical synthetic transcript has a known time phase but no absolute calendar date. No date was invented.",
    ),
    holidays: says(
      "Holiday refresh · mock only",
      "No verified holiday region or calendar service is connected. No holidays were added. The real holiday workflow requires isolated backend integration.",
    ),
  },
};
