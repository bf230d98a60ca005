import "./controls.css";
import { backArrow } from "../../kit/control-art";
import { draw } from "../../kit/html";
import { addPass } from "../../kit/passes";
import { saysBack, saysOnlyBack } from "./back-label";
import { unnamedControls } from "./page-edges";

/**
 * Marks the Back controls that other code has drawn as the app marks its own: a page's Back, which comes first in a
 * header, and a step's Back in a footer, which also gets its arrow.
 */
export const backPass = (): void =>
  addPass("back", () => {
    for (const control of unnamedControls("header")) {
      if (control.matches(":first-child") && saysBack(labelOf(control))) control.dataset.control = "back";
    }
    for (const control of unnamedControls("footer")) if (saysOnlyBack(labelOf(control))) showArrow(control);
  });

const labelOf = (control: Element): string => control.getAttribute("aria-label") || (control.textContent ?? "");

function showArrow(control: HTMLElement): void {
  control.dataset.control = "step-back";
  control.ariaLabel ||= "Go back";
  draw(control, backArrow());
}
