/*
 * Fills the slots of the app's skin with what the offline preview shows: a bar above the chat, a
 * footer below it, and a heading with the first person of the cast. The bar and the heading read
 * the model they are given; the rest is fixed.
 */
import "./skin.css";
import { avatar, icon, lineDrawing } from "../../chat-ui/ui-components";
import { html } from "../../kit/html";
import type { AppSkin } from "../app/skin";
import { portraitOf } from "../model/portraits";

const CROWN = lineDrawing("M4 18h16M4.500 15 3.500 7l5 3.500L12 5l3.500 5.500 5-3.500-1 8z");

/** The look of an offline chat. It says that this is a preview with made-up data. */
export const OFFLINE_SKIN: AppSkin = {
  // The alert appears only while model.isSaved is false.
  above: ({ model }) =>
    html`<div>
      <div class="preview-bar">
        <span>${icon("moon")}<b>rerozora</b><span class="preview-version">RP Chat 2.0</span></span>
        <button type="button" data-route="lab">
          <span class="live-dot" aria-hidden="true"></span>Local preview
          <span class="preview-wide"> · synthetic data</span>${icon("sliders")}
        </button>
      </div>
      ${!model.isSaved && html`<p class="preview-full" role="alert">${model.texts.later}</p>`}
    </div>`,
  below: html`<footer class="preview-foot">
    Standalone offline preview · Other screen layouts await your approval · No Android or production connection
  </footer>`,
  identity({ model: { data } }) {
    // An empty cast leaves this undefined, so the avatar falls back to "Cast" and the heading to
    // "Character". An empty name does the same.
    const [first] = data.cast;
    return html`
      ${avatar(first?.name || "Cast", first && portraitOf(data, first.id))}
      <div>
        <h1 tabindex="-1">${first?.name || "Character"}</h1>
        <div class="chat-genres">
          <span class="chat-genre">${CROWN}Fantasy</span>
          <span class="chat-genre">${icon("heart")}Romance</span>
        </div>
      </div>
    `;
  },
  toolLine: "PROPOSED LAYOUT · FOR REVIEW",
  background: "assets/glasshouse.svg",
};
