export const pause = (ms: number): Promise<void> => new Promise((done) => setTimeout(done, ms));

export const nextFrame = (): Promise<void> => new Promise((done) => requestAnimationFrame(() => done()));

/** What `work` comes to, or what `late` does when that takes longer. The timer never outlives the work. */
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
 * Runs once every component of the page has run (at once when that is past). Page scripts run after parsing, when
 * the document already calls itself interactive, so its ready state alone would say yes too early.
 */
export function whenPageIsSetUp(run: () => void): void {
  if (document.readyState === "complete" || setUpAt() > 0) run();
  else document.addEventListener("DOMContentLoaded", run, { once: true });
}

/** When that was, in milliseconds since the page was opened; 0 until then. */
export function setUpAt(): number {
  const [page] = performance.getEntriesByType("navigation") as PerformanceNavigationTiming[];
  return page?.domContentLoadedEventStart ?? 0;
}

/** Runs each time the browser brings this very page back from its memory, where it has waited as it was. */
export function whenBroughtBack(run: () => void): void {
  window.addEventListener("pageshow", ({ persisted }) => {
    if (persisted) run();
  });
}

/** Runs each time the member comes back to the page from another tab, window or app. */
export function whenSeenAgain(run: () => void): void {
  document.addEventListener("visibilitychange", () => {
    if (!document.hidden) run();
  });
}

/** Work asked for many times before the next frame runs once, in that frame. */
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

/** Each work asked for again and again runs once, when it hasn't been asked for that long. */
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
