import "./controls.css";
import { draw } from "../../kit/html";
import { addPass } from "../../kit/passes";
import { icon } from "../icons/registry";
import { wordsOf } from "./back-label";
import { unnamedControls } from "./page-edges";

/** An Edit that other code has put into a page's header or footer is shown as an icon, like the app's own. */
export const editPass = (): void =>
  addPass("edit", () => {
    for (const control of [...unnamedControls("header"), ...unnamedControls("footer")]) {
      if (/^edit$/i.test(wordsOf(control.textContent ?? ""))) showIcon(control);
    }
  });

function showIcon(control: HTMLElement): void {
  control.dataset.control = "edit";
  control.ariaLabel ||= "Edit";
  control.title = control.ariaLabel;
  draw(control, icon("edit"));
}
