import "./controls.css";
import { backArrow } from "../../kit/control-art";
import { draw } from "../../kit/html";
import { dressPage } from "../../kit/passes";
import { saysBack, saysOnlyBack } from "./back-label";
import { unnamedControls } from "./page-edges";

/**
 * The app's own Back controls say so and carry their arrow. This names those that others have drawn: a page's own Back,
 * first in its head, and a step's in the foot.
 */
export const backPass = (): void =>
  dressPage("back", () => {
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
