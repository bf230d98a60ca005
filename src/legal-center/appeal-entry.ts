import { signInAddress } from "../account/open-home";
import { perMember } from "../account/per-member";
import { draw, html } from "../kit/html";
import { partner } from "../kit/publish";

/**
 * Shows the member's safety record in place of the appeal form, since appeals are made there, next to each decision.
 */
export function appealEntry(): void {
  const main = document.getElementById("content");
  const safety = partner("RerozoraSafetyUI");
  if (!main || !safety || new URLSearchParams(location.search).get("request") !== "appeal") return;
  draw(main, html`<p class="status-line" role="status">Loading…</p>`);
  // The safety record exists only in English.
  main.lang = "en";
  perMember(() => void safety.mount(main, { signIn: signInAddress(), rules: "?doc=safety" }));
}
