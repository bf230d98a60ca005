/** A stored time by the member's own calendar and clock; empty for what is no time. */
export const localTime = (stored: string): string => said(stored, (time) => time.toLocaleString());

/** Its day alone. */
export const localDay = (stored: string): string => said(stored, (time) => time.toLocaleDateString());

/**
 * Writes times in one form. What knows the member's language takes a phone a fifth of a second to make, so that it is made
 * for the first time that is shown, and not while a page opens.
 */
export function written(form: Intl.DateTimeFormatOptions): (time: Date | number) => string {
  let known: Intl.DateTimeFormat | undefined;
  return (time) => {
    known ??= new Intl.DateTimeFormat(undefined, form);
    return known.format(time);
  };
}

function said(stored: string, write: (time: Date) => string): string {
  const time = new Date(stored);
  return Number.isNaN(time.getTime()) ? "" : write(time);
}
