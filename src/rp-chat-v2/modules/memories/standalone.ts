import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { standaloneShell } from "../frame/standalone-shell";
import { actionButton } from "./screen";

/** What surrounds the screen on a page of its own: a navigation, and bars in narrow windows. A story hides the bars. */
export const standalonePage = (screen: Markup, showShell: boolean): Markup => html`
  ${showShell && shell}
  <div class="module-bar smm-mobile-head">
    ${actionButton("back", icon("back"), { "aria-label": "Back" })}
    <strong>REROZORA</strong>
  </div>
  ${screen}
  <div class="module-bar smm-mobile-actions">
    ${actionButton("back", "Overview")}
    ${actionButton("add", "Add Memory")}
    ${actionButton("filterfocus", "Filters")}
  </div>
`;

const shell = standaloneShell({
  prefix: "smm",
  label: "Demo app navigation",
  entries: ["VESK & Continuity", "Settings"],
  current: "VESK & Continuity",
  control: (entry) => attributes({ "data-action": "navigate", "data-name": entry }),
  more: html`<ul>
    <li>World Bible</li>
    <li><strong>Memories</strong></li>
    <li>Timeline & Events</li>
    <li>Knowledge & Theories</li>
    <li>VESK Activity</li>
  </ul>`,
});

/** Messages for a page without a host that could save something. */
export const STANDALONE_TEXTS = {
  saved: "Memory saved. Shared World Bible synchronization is deferred until integration.",
  simulated: "This offline preview uses a simulated callback. No AI request is performed.",
};
