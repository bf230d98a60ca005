import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { standaloneShell } from "../frame/standalone-shell";
import { button } from "./screen";

interface StandaloneOptions {
  showShell: boolean;
  /** The label of the button for adding. */
  add: string;
  inFolder(picture: string): string;
}

/** What surrounds the screen on a page of its own: a navigation, and bars in narrow windows. A story hides the bars. */
export const standalonePage = (screen: Markup, { showShell, add, inFolder }: StandaloneOptions): Markup => html`
  ${showShell && shell(inFolder)}
  <div class="module-bar swb-mobile-head">
    ${button("back", icon("back"), { "aria-label": "Back" })}
    <strong>REROZORA</strong>
  </div>
  ${screen}
  <div class="module-bar swb-mobile-actions">
    ${button("back", "World Bible")}
    ${button("add", add)}
    ${button("autofill", "Autofill")}
  </div>
`;

const shell = (inFolder: (picture: string) => string): Markup =>
  standaloneShell({
    prefix: "swb",
    label: "Preview navigation",
    entries: ["VESK & Continuity", "Settings"],
    current: "VESK & Continuity",
    control: (entry) => attributes({ "data-act": "navigate", "data-name": entry }),
    more: html`<img src="${inFolder("side-arch-cat.webp")}" alt="" loading="lazy">`,
  });
