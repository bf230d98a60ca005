/**
 * Work that only one tab of this browser may do at a time, such as reading, changing and storing one record. A tab that
 * hangs holds the others up for a moment only.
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
