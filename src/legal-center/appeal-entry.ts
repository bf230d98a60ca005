import { signInAddress } from "../account/open-home";
import { perMember } from "../account/per-member";
import { draw, html } from "../kit/html";
import { partner } from "../kit/publish";

/** An appeal is made where the decisions stand: the member's own safety record takes the place of the form. */
export function appealEntry(): void {
  const main = document.getElementById("content");
  const safety = partner("RerozoraSafetyUI");
  if (!main || !safety || new URLSearchParams(location.search).get("request") !== "appeal") return;
  draw(main, html`<p class="status-line" role="status">Loading…</p>`);
  // It speaks English in either language of the centre.
  main.lang = "en";
  perMember(() => void safety.mount(main, { signIn: signInAddress(), rules: "?doc=safety" }));
}
