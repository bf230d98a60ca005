import { html, type Markup } from "../kit/html";
import { signInAddress } from "./open-home";

/** For a visitor who has come to where only members can go on. */
export const signInLink = (): Markup => html`<a class="button wide sign-in-link" href="${signInAddress()}">Sign in</a>`;
