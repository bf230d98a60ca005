import "./sign-in-link.css";
import { html, type Markup } from "../kit/html";
import { signInAddress, signUpAddress } from "./sign-in-addresses";

/** Links for visitors, shown where only members can go on. */
export const signInLink = (): Markup => html`<div class="sign-in-links">
  <a class="button wide" href="${signInAddress()}">Sign in</a>
  <a class="button quiet wide" href="${signUpAddress()}">Create account</a></div>`;
