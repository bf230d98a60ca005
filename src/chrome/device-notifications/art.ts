/*
 * Chooses the picture beside a notification: an empty frame for a portrait or landscape, otherwise
 * an icon by type. It is hidden from screen readers.
 */
import { html, type Markup } from "../../kit/html";
import { drawing } from "../drawings";
import type { IconKey } from "../icons/keys";
import { icon } from "../icons/registry";
import type { DeviceNotification } from "./device-notifications";

const TYPES = new Map<string, IconKey>([
  ["approval", "notification_scenario_approvals"],
  ["comment", "notification_comments"],
  ["follower", "notification_followers"],
  ["mention", "notification_mentions"],
  ["announcement", "notification_announcements"],
  ["system", "notification_system_updates"],
  ["update", "notification_system_updates"],
]);

/** A picture of what the notification is about, or else the icon of its type. */
export function notificationArt({ art, type }: DeviceNotification): Markup {
  if (art === "portrait" || art === "landscape") {
    return html`<span class="notification-art ${art}" aria-hidden="true"></span>`;
  }
  // A type without an entry, such as "message", gets the megaphone. A new type therefore still
  // shows something before it is added to `TYPES`.
  const key = TYPES.get(type);
  return html`<span class="notification-art" aria-hidden="true">${key ? icon(key) : drawing("megaphone")}</span>`;
}
