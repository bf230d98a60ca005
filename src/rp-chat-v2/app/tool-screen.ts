/*
 * Chooses what a tool route shows: a notice if it may not be opened or no tool serves it, the
 * tool's own markup, or a slot for its module.
 */
import { empty } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import { findPublished } from "../../kit/publish";
import type { RpChatApp } from "./app-types";
import { moduleSlot, SCREEN } from "./modules";

/** What the current tool route shows below its header. */
export function toolScreen(app: RpChatApp): Markup {
  const { route } = app.state;
  // Asked before the lookup, so a restricted route shows the same notice whether or not a tool
  // exists.
  if (!mayOpen(route)) return empty("This page is unavailable.", CONTROL_CENTRE);
  const found = app.tools.at(route);
  if (!found) return noSuchTool();
  const { screen } = found.tool;
  return typeof screen === "function" ? screen(app, found.rest) : moduleSlot(SCREEN);
}

/**
 * While nothing is published under this name, every route may be opened.
 */
function mayOpen(route: string): boolean {
  const access = findPublished("RerozoraInternalAccess");
  return !access?.isRestricted(route) || access.canOpen();
}

export const noSuchTool = (): Markup => empty("Choose an RP tool.", CONTROL_CENTRE);

const CONTROL_CENTRE = html`<button type="button" class="btn" data-route="control">RP Control Centre</button>`;
