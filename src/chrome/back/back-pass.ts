/*
 * Registers a pass that asks `backKind` about the page's buttons and links, then hides or dresses
 * them. A class or the picture marks finished controls, so that a later run leaves them alone.
 */
import "./back.css";
import { assetAddress } from "../../kit/address";
import { elementOf, html } from "../../kit/html";
import { dressPage } from "../../kit/passes";
import { backKind } from "./back-controls";

/** Hides or dresses every Back control, also those that come later. */
export const backPass = (): void =>
  dressPage({
    place: 30,
    run() {
      for (const control of document.querySelectorAll<HTMLElement>("button, a")) {
        const kind = backKind(control);
        if (kind === "hidden") hide(control);
        if (kind === "kept") dress(control);
      }
    },
  });

const HIDDEN = "sor-hidden-top-back";

function hide(control: HTMLElement): void {
  if (control.classList.contains(HIDDEN)) return;
  control.classList.add(HIDDEN);
  control.hidden = true;
  control.ariaHidden = "true";
  control.tabIndex = -1;
}

function dress(control: HTMLElement): void {
  if (control.classList.contains(HIDDEN)) {
    // It has moved into a step's foot since.
    control.classList.remove(HIDDEN);
    control.hidden = false;
    control.ariaHidden = null;
    control.removeAttribute("tabindex");
  }
  // Without this check, each run would replace the picture again and so change the page.
  if (control.querySelector(":scope > .shared-back-art")) return;
  // `backKind` also knows a control by this class, which matters once its text is gone.
  control.classList.add("shared-back");
  control.classList.remove("primary", "sor-gradient-field", "gradient-border-painted");
  // The picture replaces the text and has an empty `alt`, so the label is the control's only name.
  if (!control.hasAttribute("aria-label")) control.ariaLabel = "Go back";
  control.replaceChildren(
    elementOf(
      html`<img class="shared-back-icon shared-back-art" src="${assetAddress("back-arrow-cutout.png")}" alt="" aria-hidden="true">`,
    ),
  );
}
