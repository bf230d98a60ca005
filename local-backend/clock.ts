let latest = 0;

/** Never the same moment twice: times serve as versions of what they are stored with. */
export function nextMoment(offsetMs: number): Date {
  latest = Math.max(latest + 1, Date.now());
  return new Date(latest + offsetMs);
}
