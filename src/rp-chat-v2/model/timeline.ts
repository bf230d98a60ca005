/*
 * Labels the date and phase of timeline events and creates new ones. A correction is noted by
 * comparing the labels before and after, and the new event goes to the front of the list.
 */
import { newId } from "../../kit/ids";
import type { RpData, RpTimelineEvent, StoryDate } from "./story-data";
import { formatStoredDate, formatStoryDate } from "./story-day";

export const whenOf = ({ date, phase }: Pick<RpTimelineEvent, "date" | "phase">): string =>
  [formatStoredDate(date), phase].filter(Boolean).join(" · ");

export const newEvent = (id: string): RpTimelineEvent => ({ id, title: "", text: "", source: "manual" });

/** Adds an event to the timeline when the member has corrected the story's date or time. */
export function noteTimeCorrection(data: RpData, before: StoryDate): void {
  // On an unchanged day both labels leave out the date, giving "Morning → Night".
  const isSameDay = formatStoryDate(before) === formatStoryDate(data.date);
  const [was, is] = [before, data.date].map((date) =>
    whenOf({ date: isSameDay ? "" : formatStoryDate(date), phase: date.phase }),
  );
  // Equal labels mean no visible correction, so nothing is added.
  if (was === is) return;
  const text = `${was || "Unspecified"} → ${is || "Unspecified"}`;
  const { era: date, phase } = data.date;
  data.timeline = [{ ...newEvent(newId()), title: "Manual time correction", text, date, phase }, ...data.timeline];
}
