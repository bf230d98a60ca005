let latest = 0;

/** Never returns the same time twice, because times also serve as version numbers. */
export function nextMoment(offsetMs: number): Date {
  latest = Math.max(latest + 1, Date.now());
  return new Date(latest + offsetMs);
}
