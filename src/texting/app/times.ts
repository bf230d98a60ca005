/*
 * Turns moments into the short texts that the screens show, in a given time zone or else in the
 * formatter's default one. Days are compared as formatted dates, so both sides must be formatted
 * in the same zone. Without a time, the result is an empty text or "not set".
 */
import { timeFormatter } from "../../kit/local-time";
import type { TextingScenario } from "../core/records";

const format = (at: string | number, form: Intl.DateTimeFormatOptions): string => timeFormatter(form)(new Date(at));

const DAY = 86_400_000;
/**
 * With no fields named, Intl writes the date alone, so equal texts mean the same day.
 */
const dayOf = (at: string | number, timeZone?: string): string => format(at, { timeZone });

export const clockTime = (at: string | null | undefined, timeZone?: string): string =>
  at ? format(at, { hour: "numeric", minute: "2-digit", timeZone }) : "";

export function shortTime(at: string | null | undefined): string {
  if (!at) return "";
  if (dayOf(at) === dayOf(Date.now())) return clockTime(at);
  // Below six days, a weekday can't be mistaken for today's: on a Wednesday, the oldest one shown
  // is Thursday.
  const isRecent = Date.now() - Date.parse(at) < 6 * DAY;
  return format(at, isRecent ? { weekday: "short" } : { day: "numeric", month: "short" });
}

const LONG_DAY = { weekday: "long", day: "numeric", month: "long" } as const;

/** Days of the story are always written out. "Today" and "Yesterday" are only for real time. */
export function dayLabel(at: string, storyZone?: string): string {
  if (storyZone) return format(at, { ...LONG_DAY, timeZone: storyZone });
  const day = dayOf(at);
  if (day === dayOf(Date.now())) return "Today";
  return day === dayOf(Date.now() - DAY) ? "Yesterday" : format(at, LONG_DAY);
}

export const isSameDay = (one: string, other: string, timeZone?: string): boolean =>
  dayOf(one, timeZone) === dayOf(other, timeZone);

export function storyTime({ story_clock, story_time_zone }: TextingScenario): string {
  if (!story_clock) return "not set";
  const zone = story_time_zone || "UTC";
  return `${format(story_clock, { dateStyle: "medium", timeStyle: "short", timeZone: zone })} · ${zone}`;
}
