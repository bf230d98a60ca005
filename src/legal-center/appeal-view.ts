import { perMember } from "../account/per-member";
import { signInAddress } from "../account/sign-in-addresses";
import { draw, html } from "../kit/html";
import { findPublished } from "../kit/publish";

/**
 * Shows the member's safety record in place of the appeal form, since appeals are made there, next to each decision.
 */
export function appealView(): void {
  const main = document.getElementById("content");
  const safety = findPublished("RerozoraSafetyUI");
  if (!main || !safety || new URLSearchParams(location.search).get("request") !== "appeal") return;
  draw(main, html`<p class="status-line" role="status">Loading…</p>`);
  // The safety record exists only in English.
  main.lang = "en";
  perMember(() => void safety.mount(main, { signIn: signInAddress(), rules: "?doc=safety" }));
}
