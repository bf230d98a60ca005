/*
 * Registers one pass that turns Edit controls into icons, gathers a creator page's buttons in its
 * heading and footer, and updates a button's text and an old picture. Finished elements either no
 * longer match the selectors or are recognised by their place, so the pass can run again and
 * again.
 */
import "./control-places.css";
import { assetAddress, currentPage } from "../../kit/address";
import { dressPage } from "../../kit/passes";
import { partner } from "../../kit/publish";

/** Puts the controls that pages share into their places. Each step leaves alone what is done. */
export const controlPlaces = (): void => dressPage({ place: 80, run: placeControls });

function placeControls(): void {
  for (const control of document.querySelectorAll<HTMLElement>(UNDRESSED_CONTROLS)) {
    if (control.id === "edit-about" || saysEdit(control)) showEditIcon(control);
  }
  if (isCreationPage()) placeCreatorControls();
  const onward = document.querySelector<HTMLElement>("#continue-rp:not([data-text-only])");
  if (onward) showTextOnly(onward);
  for (const picture of document.querySelectorAll<HTMLImageElement>('img[src*="assets/glasshouse.svg"]')) {
    picture.src = assetAddress("default-scene.png");
  }
}

const UNDRESSED_CONTROLS = ":is(button, a):not(.sor-edit-icon-only, .bottom-nav *, .edit-mode-dropdown *)";

/**
 * The quick test on the whole text spares most controls the copy. Decorations are then removed
 * from the copy, not from the page. "✎ Edit" passes, but "Edit public profile" fails, since
 * nothing may follow the word.
 */
function saysEdit(control: HTMLElement): boolean {
  if (!/edit/i.test(control.textContent ?? "")) return false;
  const visible = control.cloneNode(true) as HTMLElement;
  for (const part of visible.querySelectorAll('img, svg, .sor-border-edge, .sor-border-shine, [aria-hidden="true"]')) {
    part.remove();
  }
  return /^(\s|\u270e|\u270f|\ufe0f)*edit\s*$/i.test(visible.textContent ?? "");
}

function showEditIcon(control: HTMLElement): void {
  const picture = partner("RerozoraIcons")?.image("edit");
  // Without a picture the control keeps its text and gets no class, so a later run tries again.
  if (!picture) return;
  control.classList.add("sor-edit-icon-only");
  // `||=` also fills an empty label. The name must be set because the picture replaces the text.
  control.ariaLabel ||= "Edit";
  control.title = control.ariaLabel;
  control.replaceChildren(picture);
}

const isCreationPage = (): boolean => /^(creators\/.*|persona-create|character-create|create)$/.test(currentPage());

const FOOTER_BARS = ":is(.footer, .advanced-footer) .buttons, .footer .actions";

function placeCreatorControls(): void {
  const heading = document.querySelector("main.integrated-creator > :is(.heading, .creation-page-heading)");
  heading?.classList.add("sor-creator-heading");
  const options = document.querySelector("main.integrated-creator > .shell-page-actions #options-open");
  // This moves the button out of `.shell-page-actions`, so the next run doesn't find it there.
  if (heading && options) heading.append(options);

  for (const row of document.querySelectorAll(`${FOOTER_BARS}, .creator-stage-actions, .sor-step-actions`)) {
    row.classList.add("sor-creation-actions");
  }
  const bar = document.querySelector(FOOTER_BARS);
  for (const save of document.querySelectorAll(".integrated-private-save")) {
    // Appending a button that is already in the bar would move it to the end and change the page
    // on each run.
    if (bar && save.parentElement !== bar) bar.append(save);
  }
}

function showTextOnly(control: HTMLElement): void {
  // This mark takes the button out of the selector in `placeControls`, so its text is written
  // once.
  control.dataset.textOnly = "true";
  control.classList.add("sor-continue-text");
  control.textContent = "Continue RP";
}
