import "./look.css";
import type { Component } from "../kit/component";
import { ignoreSecondTaps } from "../kit/double-taps";
import { keyboardRoom } from "../kit/keyboard-room";
import { textLimits } from "../kit/text-limits";

/** Runs the page's components in order. If one fails, the failure is reported and the others still run. */
export function runPage(components: readonly Component[]): void {
  for (const component of [textLimits, ignoreSecondTaps, keyboardRoom, ...components]) {
    try {
      component();
    } catch (failure) {
      reportError(failure);
    }
  }
}
