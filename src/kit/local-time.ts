/** A stored time by the member's own calendar and clock; empty for what is no time. */
export const localTime = (stored: string): string => said(stored, (time) => time.toLocaleString());

/** Its day alone. */
export const localDay = (stored: string): string => said(stored, (time) => time.toLocaleDateString());

function said(stored: string, write: (time: Date) => string): string {
  const time = new Date(stored);
  return Number.isNaN(time.getTime()) ? "" : write(time);
}
