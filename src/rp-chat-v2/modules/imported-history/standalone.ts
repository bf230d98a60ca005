/*
 * Wraps the finished history screen in the navigation of a page of its own. The side navigation,
 * footer and menu don't depend on state, so they are built once while the module loads, and each
 * render only decides whether to include the shell and the menu. Their buttons use the same data
 * attributes as the screen, so one listener can serve both.
 */
import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { standaloneShell } from "../frame/standalone-shell";
import { actionButton } from "./screen";

interface StandaloneOptions {
  /**
   * Adds the side navigation; the bars are in the markup either way.
   */
  showShell: boolean;
  isMenuOpen: boolean;
}

/** What surrounds the screen on a page of its own: a navigation, and bars in narrow windows. A story hides the bars. */
export const standalonePage = (screen: Markup, { showShell, isMenuOpen }: StandaloneOptions): Markup => html`
  ${showShell && shell}
  <div class="module-bar sih-mobilebar">
    ${actionButton("menu", "Menu")}
    <strong>Imported RP History</strong>
    ${actionButton("back", icon("back"), { "aria-label": "Go back" })}
  </div>
  ${screen}
  ${foot}
  ${isMenuOpen && menu}
`;

/**
 * A shorter set than the tabs of the screen, without the linked entries. The keys must match those
 * of the screen's views.
 */
const TABS = [
  ["overview", "Overview"],
  ["messages", "Messages"],
  ["extracted", "Extracted"],
  ["log", "Log"],
] as const;

/**
 * The prefix keeps these keys apart from the screen's own tabs: "foot-log" here, "log" there.
 */
const foot = html`<nav class="module-bar sih-mobilefooter" aria-label="Imported history">
  ${TABS.map(([tab, label]) => actionButton("tab", label, { "data-tab": tab, "data-key": `foot-${tab}` }))}
</nav>`;

/**
 * Label and destination, used by both the side navigation and the menu, so a new section appears
 * in both.
 */
const SECTIONS = [
  ["World Bible", "bible"],
  ["Memories", "memories"],
  ["Timeline & Events", "timeline"],
  ["Knowledge & Theories", "knowledge"],
  ["VESK Activity", "activity"],
  ["Imported History", "imported-history"],
] as const;

const navigate = (label: string, destination: string): Markup =>
  actionButton("navigate", label, { "data-destination": destination, "data-key": destination });

const shell = standaloneShell({
  prefix: "sih",
  label: "App navigation",
  entries: [],
  current: "",
  control: (entry) => attributes({ "data-action": "navigate", "data-destination": entry.toLowerCase() }),
  more: html`
    <strong>VESK &amp; Continuity</strong>
    ${SECTIONS.map(([label, destination]) => navigate(label, destination))}
    ${navigate("⚙ Settings", "settings")}
  `,
});

/**
 * Close sends the same action as the Menu button in the bar, so that action has to work as a
 * toggle. The settings link is only in the side navigation.
 */
const menu = html`<div class="module-bar sih-menu">
  ${actionButton("menu", "Close", { "data-key": "close" })}
  ${SECTIONS.map(([label, destination]) => navigate(label, destination))}
</div>`;

/** Messages for a page without a host that could open other screens. */
export const STANDALONE_TEXTS = {
  source: "Source message navigation is available after app integration.",
  entry: "Linked entry navigation is available after app integration.",
};
