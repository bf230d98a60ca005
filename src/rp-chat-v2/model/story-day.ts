import { isCalendarDate, storyDay } from "../../kit/local-time";
import type { StoryDate } from "./story-data";

const MONTHS = "january february march april may june july august september october november december".split(" ");

/** Turns a date such as "May 3, 1921" into its stored form, "1921-05-03". Any other date stays as it was written. */
export function storedDate(words: string): string {
  const [, name = "", day = "", year = ""] = /^([a-z]{3,9})\.? (\d{1,2}),? (\d{4})$/i.exec(words) ?? [];
  const month = MONTHS.findIndex((each) => name !== "" && each.startsWith(name.toLowerCase()));
  return month < 0 ? words : [year, String(month + 1).padStart(2, "0"), day.padStart(2, "0")].join("-");
}

/** Turns a stored date back into words. Any other date stays as it was written. */
export const formatStoredDate = (date = ""): string => (isCalendarDate(date) && storyDay(date)) || date;

/** The date of the story in words. Empty if it isn't known. */
export const formatStoryDate = ({ mode, era }: Pick<StoryDate, "mode" | "era">): string =>
  mode === "Unknown" ? "" : formatStoredDate(era) || mode || "";
