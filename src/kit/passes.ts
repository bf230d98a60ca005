import { oncePerFrame } from "./wait";

/**
 * Passes dress what others have drawn. All run from one observer, at most once a frame and in this order, however much
 * of the page has changed: what adds something comes first, so that the passes after it see it. A pass must find
 * nothing to do the second time, so that a loaded page goes quiet. What the app draws itself needs none: it carries its
 * icon, and says what it is (`data-control`), from the start.
 */
const ORDER = ["app-updates", "internal-links", "founder-links", "lists", "back", "icons", "edit"] as const;

export type Pass = (typeof ORDER)[number];

const passes = new Map<Pass, () => void>();

function runAll(): void {
  for (const pass of ORDER) {
    try {
      passes.get(pass)?.();
    } catch (failure) {
      reportError(failure);
    }
  }
}

/** Runs the pass now and after every change of the page. */
export function dressPage(pass: Pass, run: () => void): void {
  if (passes.size === 0) {
    const runSoon = oncePerFrame(runAll);
    new MutationObserver(runSoon).observe(document.documentElement, { childList: true, subtree: true });
    window.addEventListener("resize", runSoon);
  }
  passes.set(pass, run);
  run();
}
