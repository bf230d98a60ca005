import "./tool-rows.css";
import { icon, link } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { hasRpImportedHistory } from "../model/imported-chats";
import type { ToolLink } from "./groups";
import { storyBanner } from "./story-banner";

/** Leaves out rows that lead nowhere: not every build has every tool, and few stories have an imported history. */
const availableTools = (app: RpChatApp, links: readonly ToolLink[]) =>
  links.flatMap((each) => {
    const tool = app.tools.at(each.route)?.tool;
    return tool && (each.route !== "imports" || hasRpImportedHistory(app)) ? [{ ...each, symbol: tool.icon }] : [];
  });

/** A row for each tool, with the tool's icon. */
export const toolRows = (app: RpChatApp, links: readonly ToolLink[]): Markup =>
  html`<div class="nav-list tool-rows">
    ${availableTools(app, links).map(({ route, label, text, symbol, isFeatured }) =>
      isFeatured ? storyBanner(app, route, label, text) : link(route, label, symbol, text),
    )}
  </div>`;

/** A card for each tool, with its icon. */
export const toolCards = (app: RpChatApp, links: readonly ToolLink[]): Markup =>
  html`<div class="tool-cards">
    ${availableTools(app, links).map(
      ({ route, label, symbol }) =>
        html`<button type="button" class="tile tool-card" data-route="${route}">
          ${icon(symbol, true)}
          <strong>${label}</strong>
        </button>`,
    )}
  </div>`;
