/** A date that the story tells by our calendar: year, month and day. */
export const isCalendarDate = (date: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(date);

/** Such a day in words. Any other date stays as the story tells it. */
export function dayInWords(date = ""): string {
  const day = isCalendarDate(date) ? new Date(`${date}T12:00`) : null;
  if (!day || Number.isNaN(day.getTime())) return date;
  return day.toLocaleDateString("en-US", { month: "short", day: "numeric", year: "numeric" });
}
