import { assetAddress } from "../kit/address";
import { attributes, html, type Markup } from "../kit/html";
import { partner } from "../kit/publish";
import "./action-button.css";

/** A button with a picture and its word. `data` tells the press apart: `{ "data-start": true }`. */
export function actionButton(
  label: string,
  icon: string,
  data: Parameters<typeof attributes>[0] = {},
  look: "plain" | "strong" = "plain",
): Markup {
  return html`<button type="button" class="${look === "strong" ? "story-icon-action strong" : "story-icon-action"}" ${attributes(data)}>${iconPicture(icon)}${label}</button>`;
}

/** A page without the approved pictures shows the words alone. */
export function iconPicture(icon: string): Markup | null {
  const address = icon === "close" ? assetAddress("close-x-cutout.png") : partner("RerozoraIcons")?.src(icon, true);
  if (!address) return null;
  return html`<img src="${address}" width="32" height="32" alt="" aria-hidden="true" draggable="false">`;
}
