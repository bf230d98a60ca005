/**
 * Runs work that only one tab of this browser may do at a time, such as reading, changing and storing one record. If
 * another tab hangs, the work starts anyway after ten seconds.
 */
export async function oneTabAtATime<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  if (typeof navigator === "undefined" || !("locks" in navigator)) return work();
  let hasBegun = false;
  const begun = () => {
    hasBegun = true;
    return work();
  };
  try {
    return await navigator.locks.request(name, { signal: AbortSignal.timeout(10_000) }, begun);
  } catch (failure) {
    if (hasBegun) throw failure;
    return work();
  }
}
