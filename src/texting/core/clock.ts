import { invalid } from "./call";
import { TextingRefusal } from "./records";

/** The story's own clock: it moves only when the member moves it. */

const DAY = 86_400_000;
const MAX_SKIP = 43_200;

export function isTimeZone(zone: unknown): zone is string {
  if (typeof zone !== "string" || !zone) return false;
  try {
    new Intl.DateTimeFormat("en", { timeZone: zone });
    return true;
  } catch {
    return false;
  }
}

/** The local time in this zone, written as if it were UTC. */
function wallTime(at: number, timeZone: string): number {
  const parts = new Intl.DateTimeFormat("en", {
    timeZone,
    hourCycle: "h23",
    era: "short",
    year: "numeric",
    month: "numeric",
    day: "numeric",
    hour: "numeric",
    minute: "numeric",
    second: "numeric",
  }).formatToParts(at);
  const [year = 0, month = 1, day = 1, hour = 0, minute = 0, second = 0] = (
    ["year", "month", "day", "hour", "minute", "second"] as const
  ).map((wanted) => Number(parts.find(({ type }) => type === wanted)?.value));
  const isBefore = parts.some(({ type, value }) => type === "era" && value.startsWith("B"));
  const wall = new Date(Date.UTC(2000, 0, 1, hour, minute, second));
  return wall.setUTCFullYear(isBefore ? 1 - year : year, month - 1, day) + (((at % 1000) + 1000) % 1000);
}

/** The moment with this local time. If the clocks skip that time, the moment is an hour before or after it. */
function momentOf(wall: number, timeZone: string): number {
  const guess = wall - (wallTime(wall, timeZone) - wall);
  return guess - (wallTime(guess, timeZone) - wall);
}

/** The next moment at which this local hour begins: today, or tomorrow if it has already begun. */
function nextHour(at: number, hour: number, timeZone: string): number {
  const wall = wallTime(at, timeZone);
  const midnight = Math.floor(wall / DAY) * DAY;
  const isPast = new Date(wall).getUTCHours() >= hour;
  return momentOf(midnight + hour * 3_600_000 + (isPast ? DAY : 0), timeZone);
}

export interface Skip {
  kind: unknown;
  minutes?: unknown;
}

export function skipTime(clock: string | null, { kind, minutes }: Skip, timeZone: string): string {
  if (!clock) throw new TextingRefusal("CLOCK_NOT_SET", "Set the story date and time first.");
  const at = Date.parse(clock);
  let next: number;
  if (kind === "minutes") {
    const count = Number(minutes);
    if (!Number.isInteger(count) || count < 1 || count > MAX_SKIP) throw invalid("Invalid time skip.");
    next = at + count * 60_000;
  } else if (kind === "next_day") next = momentOf(wallTime(at, timeZone) + DAY, timeZone);
  else if (kind === "next_morning") next = nextHour(at, 8, timeZone);
  else if (kind === "next_evening") next = nextHour(at, 18, timeZone);
  else throw invalid("Unsupported time skip.");
  if (!(next > at)) throw invalid("Invalid story time.");
  return new Date(next).toISOString();
}

export function parseStoryTime(given: unknown): string {
  const at = typeof given === "string" ? Date.parse(given) : Number.NaN;
  if (Number.isNaN(at)) throw invalid("Choose a valid story date and time.");
  return new Date(at).toISOString();
}
