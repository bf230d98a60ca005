import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { backArrow } from "../../kit/control-art";
import { attributes, html, type Markup } from "../../kit/html";
import "./steps.css";
import "./creator-frame.css";

/** What surrounds the form on every creator page. */
export interface CreatorFrame {
  title: string;
  lead: string;
  /** Shows how far the member is in the steps. */
  progress?: Markup;
  form: Markup;
  /** The label of the button that leads back. */
  back: string;
  /** The buttons that lead on, at the foot of the page. */
  onward: Markup;
}

export const creatorFrame = ({ title, lead, progress, form, back, onward }: CreatorFrame): Markup => html`
  <header class="heading creation-page-heading">
    <div class="heading-text"><h1>${title}</h1><p>${lead}</p></div>
    <p class="creator-whose" id="creator-whose" hidden></p>
    <div class="creator-tools">
      <button type="button" id="drafts-open" class="button quiet">${icon("my_drafts")} My Drafts</button>
      <button type="button" id="options-open" class="button quiet" aria-label="Appearance options"
        title="Appearance options">${icon("settings_appearance")}</button>
    </div>
  </header>
  ${progress}
  <div class="creator-form" id="creator-form">${form}</div>
  <p class="status-line" id="draft-status-text" role="status"></p>
  <footer class="advanced-footer">
    <div class="buttons">
      <button type="button" id="back" data-control="step-back" ${attributes({ "aria-label": back, title: back })}>
        ${backArrow()}
      </button>
      ${footButton("save-draft", "Save Draft", "Keep for later", "quiet", "save_draft")}
      ${onward}
    </div>
  </footer>
`;

/**
 * Calls `take` before the buttons above and below the form do their work, and before the page is left. It can then add
 * what was typed but not yet added.
 */
export function takeTypedFirst(root: HTMLElement, take: () => void): void {
  for (const place of root.querySelectorAll(".creator-tools, .advanced-footer")) {
    place.addEventListener("click", take, { capture: true });
  }
  window.addEventListener("pagehide", take, { capture: true });
}

/** A button with a second line, which says where it leads or what it means. */
export const footButton = (id: string, label: string, meaning: string, kind = "", picture?: IconKey): Markup =>
  html`<button type="button" id="${id}" class="button creator-foot-button ${kind}">
    ${picture && icon(picture)}
    <span>${label}</span>
    <small>${meaning}</small>
  </button>`;
