import type { SelectOption } from "../../conversation/ui-components";
import { isCalendarDate } from "../../kit/local-time";
import type { StoryDate } from "../model/story-data";
import { PHASES } from "./timeline-events";

/** How the story's date and clock are told, and what older stories hold instead. */

export const DATE_MODES = ["Unknown", "Set a date", "Custom calendar"] as const;
type DateMode = (typeof DATE_MODES)[number];

/** What the date itself says counts: another device may have changed the one while this one changed the other. */
export function modeOf({ mode = "", era = "" }: StoryDate): DateMode {
  if (mode === "Unknown" || (mode === "" && era === "")) return "Unknown";
  return (era ? isCalendarDate(era) : mode === "Set a date") ? "Set a date" : "Custom calendar";
}

/** The choice that stands for a time by the clock. */
export const BY_CLOCK = "Specific time…";

/** A phase that is a time by the clock, as a clock field has it. */
export function clockOf(phase: string): string {
  const [, hours, minutes] = /^([01]?\d|2[0-3]):([0-5]\d)$/.exec(phase) ?? [];
  return hours && minutes ? `${hours.padStart(2, "0")}:${minutes}` : "";
}

/** A word from elsewhere stays a choice of its own. */
export const phaseChoices = (phase: string): SelectOption[] => [
  { value: "", label: "Not specified" },
  ...(phase === "" || PHASES.includes(phase) ? [] : [phase]),
  ...PHASES,
  BY_CLOCK,
];
