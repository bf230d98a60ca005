import { html, type Markup } from "../../kit/html";
import { type Drawing, drawing } from "../drawings";
import type { IconKey } from "../icons/keys";
import type { DeviceNotification } from "./device-notifications";

const TYPES = new Map<string, { line: Drawing; icon?: IconKey }>([
  ["approval", { line: "star", icon: "notification_scenario_approvals" }],
  ["comment", { line: "bubble", icon: "notification_comments" }],
  ["follower", { line: "heart", icon: "notification_followers" }],
  ["mention", { line: "mention", icon: "notification_mentions" }],
  ["announcement", { line: "megaphone", icon: "notification_announcements" }],
  ["system", { line: "gear", icon: "notification_system_updates" }],
  ["update", { line: "megaphone", icon: "notification_system_updates" }],
]);

/** A picture for what the notification is about, else one for its type. */
export function notificationArt({ art, type }: DeviceNotification): Markup {
  if (art === "portrait" || art === "landscape") {
    return html`<span class="notification-art ${art}" aria-hidden="true"></span>`;
  }
  const { line, icon } = TYPES.get(type) ?? { line: "megaphone" as const };
  const wish = icon && html`data-sor-icon-key="${icon}"`;
  return html`<span class="notification-art" ${wish} aria-hidden="true">${drawing(line)}</span>`;
}
