/**
 * Late answers. Each start outdates the one before it; what a start returns tells, after every wait, whether its
 * answer may still touch the page: nothing newer has started and the member is still the same.
 *
 *   const loads = latest(currentMemberId);
 *   const current = loads.start();
 *   const rps = await readRps();
 *   if (!current()) return;
 */
export interface Latest {
  start(): () => boolean;
  /** Whatever runs now is out of date. */
  drop(): void;
}

export function latest(member: () => string | null = () => null): Latest {
  let newest = 0;
  return {
    start() {
      newest += 1;
      const mine = newest;
      const startedBy = member();
      return () => mine === newest && member() === startedBy;
    },
    drop() {
      newest += 1;
    },
  };
}
