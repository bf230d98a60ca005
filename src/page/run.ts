import "./look.css";
import type { Component } from "../kit/component";
import { keyboardRoom } from "../kit/keyboard-room";
import { impatientTaps } from "../kit/single-presses";
import { wholeTexts } from "../kit/whole-texts";

/** Runs the page's components in their order. One that fails is reported and doesn't stop the next. */
export function runPage(components: readonly Component[]): void {
  for (const component of [wholeTexts, impatientTaps, keyboardRoom, ...components]) {
    try {
      component();
    } catch (failure) {
      reportError(failure);
    }
  }
}
