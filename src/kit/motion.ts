/** Whether the settings of the device or of the app ask for less motion. */
export const motionIsReduced = (): boolean =>
  document.documentElement.dataset.appMotion === "reduced" || matchMedia("(prefers-reduced-motion: reduce)").matches;
