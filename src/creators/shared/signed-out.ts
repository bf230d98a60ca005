import { signInAddress } from "../../account/open-home";
import { html, type Markup } from "../../kit/html";

/** What a member was writing leaves the device with them. */
export const signedOut = (): Markup =>
  html`You are signed out. Your draft waits for you. <a href="${signInAddress()}">Sign in</a>`;
