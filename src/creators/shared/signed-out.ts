import { signInAddress } from "../../account/sign-in-addresses";
import { html, type Markup } from "../../kit/html";

/** A member's draft leaves the device when they sign out, and comes back when they sign in. */
export const signedOutMessage = (): Markup =>
  html`You’re signed out. Your draft is safe. <a href="${signInAddress()}">Sign in</a>`;
