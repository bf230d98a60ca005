/**
 * For answers that may arrive too late. `start` returns a function that tells whether the answer may still change the
 * page. Call it after each wait: it returns false once something newer has started, or another member has signed in.
 *
 *   const loads = latest(currentMemberId);
 *   const current = loads.start();
 *   const rps = await readRps();
 *   if (!current()) return;
 */
export interface Latest {
  start(): () => boolean;
  /** Makes whatever is running now out of date. */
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
