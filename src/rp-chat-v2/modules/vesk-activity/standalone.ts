/*
 * Wraps the finished screen in the navigation and bars of a standalone page. The shell, footer and
 * menu don't depend on the state, so they are built once on loading and reused in each draw. Their
 * buttons act only through data attributes, which the mounting code handles.
 */
import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { standaloneShell } from "../frame/standalone-shell";

interface StandaloneOptions {
  /**
   * Controls the navigation and the footer. The top bar is in the markup either way.
   */
  showShell: boolean;
  isMenuOpen: boolean;
}

/** What surrounds the screen on a page of its own: a navigation, and bars in narrow windows. A story hides the bars. */
export const standalonePage = (screen: Markup, { showShell, isMenuOpen }: StandaloneOptions): Markup => html`
  ${showShell && shell}
  <div class="module-bar">
    <button type="button" class="btn" data-menu aria-label="Open navigation">${icon("sliders")}</button>
    <strong>REROZORA · VESK Activity</strong>
    <button type="button" class="btn" data-back aria-label="Go back">${icon("back")}</button>
  </div>
  ${screen}
  ${showShell && footer}
  ${isMenuOpen && menu}
`;

/**
 * These names are also the data-shell values that the host receives, so rewording one changes what
 * its callback is given. The list must stand above the shell, which reads it on loading.
 */
const AREAS = [
  "World Bible",
  "Memories",
  "Timeline & Events",
  "Knowledge & Theories",
  "VESK Activity",
  "Imported RP History",
];
const area = (name: string): Markup =>
  html`<button type="button" class="btn plain" data-key="${name}" data-shell="${name}">${name}</button>`;

const shell = standaloneShell({
  prefix: "sva",
  label: "Preview navigation",
  entries: ["VESK & Continuity"],
  current: "VESK & Continuity",
  control: (entry) => attributes({ "data-shell": entry }),
  more: html`${AREAS.map(area)}${area("Settings")}`,
});

const footer = html`<nav class="module-bar">
  <button type="button" class="btn" data-shell="VESK &amp; Continuity">Overview</button>
  <button type="button" class="btn" data-tab="all">Activity</button>
  <button type="button" class="btn" data-export="json">Export</button>
</nav>`;

/**
 * The close button has the same data-menu attribute as the button that opens the menu, since the
 * action toggles.
 */
const menu = html`<div class="module-bar sva-menu">
  <button type="button" class="btn" data-menu aria-label="Close navigation">✕</button>
  ${["VESK & Continuity", ...AREAS].map(area)}
</div>`;

export const NOT_CONNECTED = "This link will be connected when the module is integrated.";
