/** A stored time by the member's own calendar and clock; empty for what is no time. */
export const localTime = (stored: string): string => said(stored, (time) => time.toLocaleString());

/** Its day alone. */
export const localDay = (stored: string): string => said(stored, (time) => time.toLocaleDateString());

/** Year, month and day by our calendar, such as 2031-05-04: what a field for dates holds. */
export const isCalendarDate = (text: string): boolean => /^\d{4}-\d\d-\d\d$/.test(text);

/** Such a day in a story: told in English wherever its member lives. Empty for what is no day. */
export const storyDay = (day: string): string =>
  said(`${day}T12:00`, (time) => time.toLocaleDateString("en-US", { month: "short", day: "numeric", year: "numeric" }));

const known = new Map<string, Intl.DateTimeFormat>();

/**
 * Writes times in one form. What knows the member's language takes a phone a fifth of a second to make, so that it is
 * made for the first time that is shown, and not while a page opens.
 */
export const written =
  (form: Intl.DateTimeFormatOptions) =>
  (time: Date | number): string => {
    const name = JSON.stringify(form);
    const format = known.get(name) ?? new Intl.DateTimeFormat(undefined, form);
    known.set(name, format);
    return format.format(time);
  };

function said(stored: string, write: (time: Date) => string): string {
  const time = new Date(stored);
  return Number.isNaN(time.getTime()) ? "" : write(time);
}
