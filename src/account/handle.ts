/** The public handle, as members type it and as the service keeps it. */
export const handleAsSent = (typed: string): string => typed.trim().replace(/^@/, "").toLowerCase();

/** A handle that is likely free: letters of the name, then four digits from the given random number. */
export function suggestedHandle(displayName: string, random: number): string {
  const letters = displayName
    .normalize("NFKD")
    .replace(/[^A-Za-z0-9_]/g, "")
    .toLowerCase();
  return `${letters.slice(0, 22)}_${String(random % 10_000).padStart(4, "0")}`;
}

/**
 * For the profile: a new handle has 3 to 24 characters. One that came longer from sign-up stays good as long as the
 * member leaves it alone, or nothing else in the profile could be saved.
 */
export const mayKeepOrTakeHandle = (typed: string, current: string): boolean =>
  typed === current || /^[A-Za-z0-9_]{3,24}$/.test(typed);
