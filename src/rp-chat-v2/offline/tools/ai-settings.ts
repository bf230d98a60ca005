/*
 * Builds the screen for the main writing settings and offers it under two routes. A length button
 * carries its word in its action name, the reply-length action writes that word to the settings,
 * and the next drawing marks the matching button as pressed. The two writing sliders aren't part
 * of this markup: the screen leaves a slot, and the module of the same name fills it.
 */
import "./ai-settings.css";
import { logoAddress } from "../../../backend/frontend-config";
import { btn, icon, lineDrawing, link, note } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import type { RpChatApp } from "../../app/app-types";
import { changeAndSave } from "../../app/change-and-save";
import { moduleSlot } from "../../app/modules";
import type { Tool } from "../../app/tool";
import { generation } from "../../tools/generation";
import { writingSliders } from "./writing-sliders";

/**
 * Shortest first, because the position decides how many lines the button's speech bubble gets. The
 * words themselves are what the settings store, so a renamed word no longer matches stories saved
 * with the old one.
 */
const LENGTHS = ["Very Short", "Short", "Medium", "Long", "Very Long"];

/** The main settings of how replies are written, on one screen. */
const aiSettingsScreen = ({ model }: RpChatApp): Markup =>
  html`
    <section class="ai-hero"><img src="${logoAddress()}" alt="REROZORA"><h2>AI &amp; Generation</h2></section>
    <div class="nav-list">${link("models", "Available Models", "spark", "View models and account access")}</div>
    <section class="tool-section">
      <h2>Response Length</h2>
      <div class="ai-lengths" role="group" aria-label="Response Length">
        ${LENGTHS.map((length, at) => lengthButton(length, at, length === model.data.settings.length))}
      </div>
    </section>
    ${moduleSlot("writing-sliders")}
    <div class="nav-list">
      ${link("context", "Active Context", "book", "View current context and memory usage.")}
      ${link("advanced", "Advanced Generation Settings", "sliders", "Tone, style and additional options.")}
      ${link("models", "Beta Models", "spark", "Availability will be connected during integration.")}
      <button type="button" class="tile nav-row" data-action="reset-generation">
        <span class="nav-icon">${icon("refresh")}</span>
        <span class="nav-text">
          <strong>Reset Settings</strong>
          <small>Reset generation settings for this RP.</small>
        </span>
        ${icon("arrow")}
      </button>
    </div>
    ${note(
      "Dynamic adapts the reply length to the moment. Settings are recorded by the local fixture generator; they do not call a real AI.",
    )}
  `;

/**
 * Positions start at 0, so "Very Short" gets one line and "Very Long", at 4, gets five. The lines
 * are centred on height 10.5: five of them run from 5.7 to 15.3, which stays inside the bubble.
 */
const lengthButton = (length: string, at: number, isChosen: boolean): Markup =>
  btn(`reply-length:${length}`, html`${speechBubble(at + 1)}<span>${length}</span>`, isChosen ? "selected" : "plain", {
    "aria-pressed": String(isChosen),
  });

/** Draws a speech bubble with more lines for longer replies. */
const speechBubble = (lines: number): Markup =>
  lineDrawing(
    `M5 3h14a2 2 0 0 1 2 2v11a2 2 0 0 1-2 2h-8l-4 3.500v-3.500H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2z${Array.from(
      { length: lines },
      (_, at) => `M7 ${10.5 + (at - (lines - 1) / 2) * 2.4}h${at === lines - 1 ? 6 : 10}`,
    ).join("")}`,
  );

/**
 * The spread is shallow, so the modules and actions given here replace those of the general tool
 * as a whole and aren't merged with them.
 */
const aiSettingsTool: Tool = {
  ...generation,
  screen: aiSettingsScreen,
  modules: { "writing-sliders": writingSliders },
  actions: {
    "reply-length": (app, [length]) =>
      changeAndSave(app, ({ settings }) => {
        // The cast isn't checked at run time. It relies on the word coming from a button that was
        // made from LENGTHS.
        settings.length = length as typeof settings.length;
      }),
  },
};

/**
 * The same screen twice: once under the route it inherits, and once as a group page whose parent
 * is "control".
 */
export const AI_SETTINGS: readonly Tool[] = [
  aiSettingsTool,
  { ...aiSettingsTool, route: "group/ai", parent: "control" },
];
