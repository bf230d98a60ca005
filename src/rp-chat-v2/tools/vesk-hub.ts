import "./vesk-hub.css";
import { icon } from "../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { ACTIVITY_HISTORY, listView } from "../app/list-views";
import { moduleSlot } from "../app/modules";
import type { Tool } from "../app/tool";
import { groupOf } from "./groups";
import { toolCards } from "./tool-rows";

/** The log of changes is mounted when the member opens it. If they left it open, it is open when they come back. */
const hubScreen =
  (isOpen: boolean) =>
  (app: RpChatApp): Markup =>
    html`
      ${toolCards(app, groupOf("vesk")?.links ?? [])}
      <details class="activity-history"
          ${attributes({ open: isOpen || listView(app, ACTIVITY_HISTORY).read().isOpen === true })}>
        <summary>${icon("activity_history")}<span>Activity history <small>· optional</small></span></summary>
        ${moduleSlot("activity")}
      </details>
    `;

export const veskHub: Tool = {
  route: "group/vesk",
  title: groupOf("vesk")?.name ?? "",
  subtitle: groupOf("vesk")?.subtitle,
  parent: "control",
  screen: hubScreen(false),
};

/** The same screen with the log open. */
export const activity: Tool = { ...veskHub, route: "activity", title: "Continuity Activity", screen: hubScreen(true) };
