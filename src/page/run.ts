import "./look.css";
import type { Component } from "../kit/component";
import { keyboardRoom } from "../kit/keyboard-room";
import { impatientTaps } from "../kit/single-presses";
import { wholeTexts } from "../kit/whole-texts";

/** Runs the page's components in order. If one fails, the failure is reported and the others still run. */
export function runPage(components: readonly Component[]): void {
  for (const component of [wholeTexts, impatientTaps, keyboardRoom, ...components]) {
    try {
      component();
    } catch (failure) {
      reportError(failure);
    }
  }
}
