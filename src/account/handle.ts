/** The handle that a member has typed, in the form that the service stores. */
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
 * Whether a profile can be saved with this handle. A new one needs 3 to 24 characters. Sign-up allows longer ones, and
 * these stay valid until they are changed: otherwise the member couldn't save anything else in the profile.
 */
export const mayKeepOrTakeHandle = (typed: string, current: string): boolean =>
  typed === current || /^[A-Za-z0-9_]{3,24}$/.test(typed);
