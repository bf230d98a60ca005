/** A stored time in the member's own format and time zone, or empty if it isn't a valid time. */
export const localTime = (stored: string): string => formatTime(stored, (time) => time.toLocaleString());

/** The same without the time of day. */
export const localDay = (stored: string): string => formatTime(stored, (time) => time.toLocaleDateString());

/** Whether a text is a date as date fields hold it, such as 2031-05-04. */
export const isCalendarDate = (text: string): boolean => /^\d{4}-\d\d-\d\d$/.test(text);

/** Writes such a date for a story, always in English. Empty if it isn't a valid date. */
export const storyDay = (day: string): string =>
  formatTime(`${day}T12:00`, (time) =>
    time.toLocaleDateString("en-US", { month: "short", day: "numeric", year: "numeric" }),
  );

const known = new Map<string, Intl.DateTimeFormat>();

/**
 * Returns a function that writes times in one format. A phone needs a fifth of a second to create the formatter, so
 * that is done when the first time is shown, not while the page opens.
 */
export const timeFormatter =
  (form: Intl.DateTimeFormatOptions) =>
  (time: Date | number): string => {
    const name = JSON.stringify(form);
    const format = known.get(name) ?? new Intl.DateTimeFormat(undefined, form);
    known.set(name, format);
    return format.format(time);
  };

function formatTime(stored: string, write: (time: Date) => string): string {
  const time = new Date(stored);
  return Number.isNaN(time.getTime()) ? "" : write(time);
}
