import { oncePerFrame } from "./wait";

/**
 * A pass adjusts markup that other code has drawn: it adds icons, for example, or corrects links. One observer runs all
 * passes in the order below, at most once a frame, however much of the page has changed. Passes that add elements come
 * first, so that later ones see them. A second run must change nothing, or the passes would never stop. What the app
 * draws itself needs no pass: it has its icon, and says what it is (`data-control`), from the start.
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

/** Runs the pass now and after each change of the page. */
export function addPass(pass: Pass, run: () => void): void {
  if (passes.size === 0) {
    const runSoon = oncePerFrame(runAll);
    new MutationObserver(runSoon).observe(document.documentElement, { childList: true, subtree: true });
    window.addEventListener("resize", runSoon);
  }
  passes.set(pass, run);
  run();
}
