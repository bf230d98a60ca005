import { html, type Markup } from "../kit/html";
import { signInAddress, signUpAddress } from "./open-home";

/** For a visitor who has come to where only members can go on. */
export const signInLink = (): Markup => html`
  <a class="button wide sign-in-link" href="${signInAddress()}">Sign in</a>
  <a class="button quiet wide sign-in-link" href="${signUpAddress()}">Create account</a>`;
