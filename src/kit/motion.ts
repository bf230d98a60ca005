/** Whether things should stay where they are: the device asks for it, or the member does in the app's settings. */
export const motionIsReduced = (): boolean =>
  document.documentElement.dataset.appMotion === "reduced" || matchMedia("(prefers-reduced-motion: reduce)").matches;
