/*
 * Turns times and numbers into the short texts that rows and badges show. Missing or unreadable
 * times become an empty text, while a missing count becomes a dash, so that it differs from a real
 * 0.
 */
import { timeFormatter } from "../../kit/local-time";
import type { CreationKind } from "../records";

const dayOf = timeFormatter({ day: "numeric", month: "short" });
const clockOf = timeFormatter({ hour: "numeric", minute: "2-digit" });

/** How long ago, as short as a row needs it: "5m", "3h". */
export function rel(time: string | null | undefined, now = Date.now()): string {
  // A missing time is parsed as an empty text, which gives NaN. A time in the future gives
  // negative seconds below and so reads "now".
  const then = Date.parse(time ?? "");
  if (Number.isNaN(then)) return "";
  const seconds = (now - then) / 1000;
  if (seconds < 60) return "now";
  if (seconds < 3600) return `${Math.floor(seconds / 60)}m`;
  if (seconds < 86_400) return `${Math.floor(seconds / 3600)}h`;
  return seconds < 604_800 ? `${Math.floor(seconds / 86_400)}d` : dayOf(then);
}

export function clock(time: string | null | undefined): string {
  const then = Date.parse(time ?? "");
  return Number.isNaN(then) ? "" : clockOf(then);
}

export function count(number: number | null | undefined): string {
  if (number === null || number === undefined) return "—";
  // From 10,000 on the decimal is dropped: 12,345 gives "12k", while 1,500 gives "1.5k". Just
  // below the limit, 9,999 is rounded to "10.0k".
  if (number >= 10_000) return `${Math.round(number / 1000)}k`;
  return number >= 1000 ? `${(number / 1000).toFixed(1)}k` : String(number);
}

export const kindOf = (type: CreationKind): string => (type === "character" ? "Character" : "Scenario");

/** The text of a badge, empty if there is nothing to count. */
export const badgeCount = (number: number | null | undefined): string =>
  !number || number < 0 ? "" : number > 99 ? "99+" : String(number);
