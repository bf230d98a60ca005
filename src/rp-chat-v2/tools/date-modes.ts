import type { SelectOption } from "../../chat-ui/ui-components";
import { isCalendarDate } from "../../kit/local-time";
import type { StoryDate } from "../model/story-data";
import { PHASES } from "./timeline-records";

/** The forms in which a story's date and time are stored, and how older stories are read. */

export const DATE_MODES = ["Unknown", "Set a date", "Custom calendar"] as const;
type DateMode = (typeof DATE_MODES)[number];

/** If there is a date, it decides and not the stored mode: two devices may each have changed one of them. */
export function modeOf({ mode = "", era = "" }: StoryDate): DateMode {
  if (mode === "Unknown" || (mode === "" && era === "")) return "Unknown";
  return (era ? isCalendarDate(era) : mode === "Set a date") ? "Set a date" : "Custom calendar";
}

/** The choice for an exact time, such as 18:30. */
export const BY_CLOCK = "Specific time…";

/** The phase as the value of a time field, if it is an exact time. */
export function clockOf(phase: string): string {
  const [, hours, minutes] = /^([01]?\d|2[0-3]):([0-5]\d)$/.exec(phase) ?? [];
  return hours && minutes ? `${hours.padStart(2, "0")}:${minutes}` : "";
}

/** A stored phase that isn't in the list is added to the choices. */
export const phaseChoices = (phase: string): SelectOption[] => [
  { value: "", label: "Not specified" },
  ...(phase === "" || PHASES.includes(phase) ? [] : [phase]),
  ...PHASES,
  BY_CLOCK,
];
