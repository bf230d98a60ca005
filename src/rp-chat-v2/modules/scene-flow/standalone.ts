import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { standaloneShell } from "../frame/standalone-shell";

/** The screen on a page of its own, with a navigation around it. A story has other ways to these screens. */
export const standalonePage = (screen: Markup): Markup => html`${shell}${screen}${sections}`;

const shell = standaloneShell({
  prefix: "sf",
  label: "Standalone demo navigation",
  entries: ["VESK & Continuity", "Story & Scene"],
  current: "Story & Scene",
  control: (entry) => attributes({ "data-act": "app", "data-name": entry }),
  more: html`<small>Your story. Your rules.</small>`,
});

const section = (name: string, label: string, drawing: string, isCurrent = false): Markup =>
  html`<button type="button" class="btn" ${attributes({
    "data-act": !isCurrent && "section",
    "data-name": name,
    "aria-current": isCurrent && "page",
  })}>${icon(drawing)}${label}</button>`;

/** The navigation above the cards. */
export const NAVIGATION = html`<nav class="module-tabs" aria-label="Story and Scene destinations">
  ${section("flow", "Scene Flow", "sliders", true)}
  ${section("scene_tools", "Scene Tools", "spark")}
  ${section("scene_quick_actions", "Quick Actions", "play")}
</nav>`;

const sections = html`<nav class="module-bar" aria-label="Story and Scene tabs">
  ${section("scene_manager", "Current", "book")}
  ${section("scene_history", "History", "clock")}
  ${section("on_scene", "On Scene", "people")}
  ${section("flow", "Flow", "sliders", true)}
  ${section("story_scene", "More", "plus")}
</nav>`;

/** Messages for a page without a host that could save something or open other screens. */
export const STANDALONE_TEXTS = {
  notKept: "Offline preview · changes stay on this page only.",
  notAnswering: "Live generation is not connected yet",
  saved: "Preview preference updated locally (not saved to REROZORA).",
  app: (name: string): string => `Preview navigation: ${name}.`,
  section: (name: string): string =>
    `Preview navigation: ${name.replaceAll("_", " ")}. Connect this destination in the current app.`,
};
