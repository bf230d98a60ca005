import { signInAddress } from "../account/open-home";
import { partner } from "../kit/publish";

/** An appeal is made where the decisions stand: the member's own safety record takes the place of the form. */
export function appealEntry(): void {
  const main = document.getElementById("content");
  const safety = partner("RerozoraSafetyUI");
  if (!main || !safety || new URLSearchParams(location.search).get("request") !== "appeal") return;
  main.replaceChildren();
  void safety.mount(main, { signIn: signInAddress(), rules: "?doc=safety" });
}
