import { oncePerFrame } from "./wait";

/**
 * Passes that dress a page: icons, Back controls, borders. All run from this one observer, at most once a frame and in
 * the order of their places, however much of the page has changed. A pass must find nothing to do the second time,
 * so that a loaded page goes quiet.
 */
export interface Pass {
  /** Lower places run first. */
  place: number;
  run(): void;
}

const passes: Pass[] = [];
const runAll = () => {
  for (const pass of passes) {
    try {
      pass.run();
    } catch (failure) {
      reportError(failure);
    }
  }
};
const runSoon = oncePerFrame(runAll);

/** Runs the pass now and after every change of the page. */
export function dressPage(pass: Pass): void {
  if (passes.length === 0) {
    new MutationObserver(runSoon).observe(document.documentElement, { childList: true, subtree: true });
    window.addEventListener("resize", runSoon);
  }
  passes.push(pass);
  passes.sort((one, other) => one.place - other.place);
  pass.run();
}
