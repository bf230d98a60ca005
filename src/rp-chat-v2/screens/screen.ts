import { html, type Markup } from "../../kit/html";
import { partner } from "../../kit/publish";
import type { RpChatApp, Screens } from "../app/app-types";
import { noSuchTool } from "./pieces";
import { SCREENS } from "./routes";

/** What the current tool route shows below its header. Another build of the app brings its own table. */
export function screen(app: RpChatApp, screens: Screens = SCREENS): Markup {
  const { route } = app.state;
  if (!mayOpen(route)) return html`<p>This page is unavailable.</p>`;
  const slash = route.indexOf("/") + 1;
  const [key, rest] = slash ? [route.slice(0, slash), route.slice(slash)] : [route, ""];
  const draws = Object.hasOwn(screens, key) ? screens[key] : undefined;
  return draws ? draws(app, rest) : noSuchTool();
}

function mayOpen(route: string): boolean {
  const access = partner("RerozoraInternalAccess");
  return !access?.isRestricted(route) || access.canOpen();
}
