import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { standaloneShell } from "../frame/standalone-shell";

/** What surrounds the screen on a page of its own: a navigation, and bars in narrow windows. A story hides the bars. */
export const standalonePage = (screen: Markup, showShell: boolean): Markup => html`
  ${showShell && shell}
  <div class="module-bar">
    <button type="button" class="btn" data-shell="menu" aria-label="Navigation">${icon("sliders")}</button>
    <strong>REROZORA</strong>
    <button type="button" class="btn" data-back aria-label="Back">${icon("back")}</button>
  </div>
  ${screen}
  <nav class="module-bar" aria-label="Mobile actions">
    <button type="button" class="btn" data-back>World Bible</button>
    <button type="button" class="btn" data-add>Add Entry</button>
    <button type="button" class="btn" data-tab="restricted">Restricted</button>
  </nav>
`;

const shell = standaloneShell({
  prefix: "skt",
  label: "REROZORA demo navigation",
  entries: ["VESK & Continuity", "Settings"],
  current: "VESK & Continuity",
  control: (entry) => attributes({ "data-shell": entry }),
});
