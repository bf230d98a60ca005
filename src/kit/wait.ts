export const pause = (ms: number): Promise<void> => new Promise((done) => setTimeout(done, ms));

export const nextFrame = (): Promise<void> => new Promise((done) => requestAnimationFrame(() => done()));

/** Returns the result of `work`, or that of `late` if `work` takes longer than `ms`. */
export async function withTimeout<Result, Late>(
  work: PromiseLike<Result>,
  ms: number,
  late: () => Late,
): Promise<Result | Late> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const expired = new Promise<Late>((done, fail) => {
    timer = setTimeout(() => {
      try {
        done(late());
      } catch (failure) {
        fail(failure);
      }
    }, ms);
  });
  try {
    return await Promise.race([work, expired]);
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Runs once all of the page's components have run, or at once if they have already. `document.readyState` can't tell:
 * it is "interactive" before the components run.
 */
export function whenPageIsSetUp(run: () => void): void {
  if (document.readyState === "complete" || setUpAt() > 0) run();
  else document.addEventListener("DOMContentLoaded", run, { once: true });
}

/** When that was, in milliseconds since the page was opened. It is 0 until then. */
export function setUpAt(): number {
  const [page] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  return page?.domContentLoadedEventStart ?? 0;
}

/** Runs each time the browser restores this page from its back/forward cache. */
export function whenPageRestored(run: () => void): void {
  window.addEventListener("pageshow", ({ persisted }) => {
    if (persisted) run();
  });
}

/** Runs each time the member comes back to the page from another tab, window or app. */
export function whenPageVisible(run: () => void): void {
  document.addEventListener("visibilitychange", () => {
    if (!document.hidden) run();
  });
}

/** Returns a function that runs `work` in the next frame, once, however often it was called until then. */
export function oncePerFrame(work: () => void): () => void {
  let asked = false;
  return () => {
    if (asked) return;
    asked = true;
    requestAnimationFrame(() => {
      asked = false;
      work();
    });
  };
}

/** Debounces: runs each `work` when it hasn't been asked for during `ms` milliseconds. */
export function oncePerPause(ms: number): (work: () => void) => void {
  const timers = new Map<() => void, ReturnType<typeof setTimeout>>();
  return (work) => {
    clearTimeout(timers.get(work));
    const run = () => {
      timers.delete(work);
      work();
    };
    timers.set(work, setTimeout(run, ms));
  };
}
