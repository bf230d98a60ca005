import { isCalendarDate, storyDay } from "../../kit/local-time";
import type { StoryDate } from "./story-data";

const MONTHS = "january february march april may june july august september october november december".split(" ");

/** A date as members write it, in the form in which it is stored. Any other date stays as it was written. */
export function storedDate(words: string): string {
  const [, name = "", day = "", year = ""] = /^([a-z]{3,9})\.? (\d{1,2}),? (\d{4})$/i.exec(words) ?? [];
  const month = MONTHS.findIndex((each) => name !== "" && each.startsWith(name.toLowerCase()));
  return month < 0 ? words : [year, String(month + 1).padStart(2, "0"), day.padStart(2, "0")].join("-");
}

/** Such a day in words. Any other date stays as the story tells it. */
export const dayInWords = (date = ""): string => (isCalendarDate(date) && storyDay(date)) || date;

/** When the story plays; nothing as long as it doesn't say. */
export const dateInWords = ({ mode, era }: Pick<StoryDate, "mode" | "era">): string =>
  mode === "Unknown" ? "" : dayInWords(era) || mode || "";
