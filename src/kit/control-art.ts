import "./control-art.css";
import { assetAddress } from "./address";
import { html, type Markup } from "./html";

/** The arrow of a Back button. Style sheets recognise the button by this picture. */
export const backArrow = (): Markup => art("shared-back-art", "back-arrow-cutout.png");

/** The cross that closes a dialog. */
export const closeMark = (): Markup => art("shared-close-art", "close-x-cutout.png");

const art = (className: string, file: string): Markup =>
  html`<img class="${className}" src="${assetAddress(file)}" alt="" aria-hidden="true" draggable="false">`;
