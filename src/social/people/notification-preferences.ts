/*
 * Draws a switch for each kind of notification, set from the stored preferences, and saves each
 * change by itself. The push section follows below, and its `stop` is returned as the cleanup of
 * the view.
 */
import { draw, elementOf, html } from "../../kit/html";
import { socialLayer } from "../data";
import type { SocialView } from "../hub/view";
import { toast } from "../kit/toast";
import type { NotificationPreferences } from "../records";
import { pushSection } from "./push-section";
import { saveSwitches, settingSwitch } from "./setting-switch";

/**
 * The type requires a label for each preference, so a new one doesn't compile until it is named
 * here. The order of the entries is the order of the switches.
 */
const KINDS: Record<keyof NotificationPreferences, string> = {
  messages: "New private messages",
  groupMessages: "New group messages",
  messageRequests: "Message requests & group invitations",
  followers: "New followers & follow requests",
  comments: "Comments on your creations",
  likes: "Likes on your creations",
  followedCreations: "New creations from people you follow",
};

/** Which notifications the member wants, and whether this device may show them. */
export const notificationPreferences: SocialView = async (place, _params, hub) => {
  hub.setTitle("Notification preferences");
  const stored = await socialLayer().getNotificationPrefs();
  draw(
    place,
    html`<div class="social-settings">
      ${(Object.keys(KINDS) as (keyof NotificationPreferences)[]).map((key) =>
        settingSwitch(key, KINDS[key], stored[key]),
      )}
    </div>`,
  );
  saveSwitches(place, async (key, isOn) => {
    // Sends just the changed key, so the request doesn't repeat values that were loaded earlier.
    await socialLayer().updateNotificationPrefs({ [key]: isOn });
    toast("Saved.");
  });
  const push = pushSection();
  place.append(
    push.element,
    elementOf(
      html`<p class="social-note">
        Choose which social notifications you receive. New activity always appears in Alerts.
      </p>`,
    ),
  );
  return push.stop;
};
