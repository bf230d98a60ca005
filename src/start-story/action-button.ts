import { attributes, html, type Markup } from "../kit/html";
import "./action-button.css";

/** A button with a picture and a label. Its handler finds it by the attributes in `data`: `{ "data-start": true }`. */
export function actionButton(
  label: string,
  picture: Markup,
  data: Parameters<typeof attributes>[0] = {},
  look: "plain" | "strong" = "plain",
): Markup {
  return html`<button type="button" class="${look === "strong" ? "story-icon-action strong" : "story-icon-action"}"
    ${attributes(data)}>${picture}${label}</button>`;
}
