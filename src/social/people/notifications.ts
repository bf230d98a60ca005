/*
 * Lists the notifications and opens what a pressed one is about. The loaded `items` serve both the
 * drawing and the press handler: a row carries its id, by which `alert` finds the notification
 * again. A press marks it as read, goes to the view named by `targetOf` and then updates the
 * badges. Marking everything as read refreshes the view instead.
 */
import "./notifications.css";
import type { IconKey } from "../../chrome/icons/keys";
import { icon } from "../../chrome/icons/registry";
import { attributes, draw, html, type Markup } from "../../kit/html";
import { socialLayer } from "../data";
import type { HubParams } from "../hub/address";
import type { ViewName } from "../hub/sections";
import type { SocialView } from "../hub/view";
import { avatar, button, empty, iconButton } from "../kit/controls";
import { rel } from "../kit/format";
import { onPress } from "../kit/press";
import type { SocialNotification } from "../records";

/**
 * The type demands an icon for each known kind. Data from the service may still hold others, which
 * `alertRow` handles.
 */
const KIND_ICONS: Record<SocialNotification["type"], IconKey> = {
  new_message: "notification_new_message",
  new_group_message: "notification_new_message",
  message_request: "notification_message_preview",
  new_follower: "notification_followers",
  follow_request: "notification_followers",
  new_comment: "notification_comments",
  new_like: "likes",
  new_creation: "notification_announcements",
  group_invite: "cast_characters",
};

/** What a press opens; null for a kind that this version doesn't know. */
function targetOf({ target, actor }: SocialNotification): [ViewName, HubParams?] | null {
  switch (target.kind) {
    case "conversation":
      return ["thread", { id: target.id }];
    case "profile":
      // The actor comes first, so the profile of the person who did something opens. The target's
      // own id serves when there is no actor.
      return ["profile", { user: actor?.id ?? target.id }];
    case "creation":
      return ["creation", { id: target.id }];
    case "requests":
      return ["requests"];
    case "follow_requests":
      return ["follow-requests"];
    default:
      return null;
  }
}

/** Everything that others did and that concerns the member. */
export const notifications: SocialView = async (place, _params, hub) => {
  const { items } = await socialLayer().listNotifications({});
  // One unread notification is enough to offer the button that marks them all.
  const isAnyUnread = items.some(({ readAt }) => !readAt);
  draw(
    place,
    html`
      <header class="social-alerts-head">
        <h2>Notifications</h2>
        ${isAnyUnread && button("Mark all read", { action: "read-all" })}
        ${iconButton("settings", "Notification preferences", { action: "preferences" })}
      </header>
      ${
        items.length === 0
          ? empty("You’re all caught up", "New followers, messages, comments and likes appear here.")
          : html`<ul class="social-alerts">${items.map(alertRow)}</ul>`
      }
    `,
  );
  onPress(place, {
    preferences: () => hub.nav.go("notification-prefs"),
    async "read-all"() {
      // The order matters: the refresh and the badges come after the service has stored the
      // change, or they could still show the old state.
      await socialLayer().markAllNotificationsRead();
      await hub.refresh();
      hub.updateBadges();
    },
    async alert({ dataset }) {
      const alert = items.find(({ id }) => id === dataset.value);
      if (!alert) return;
      // A notification that was read when the list loaded needs no request.
      if (!alert.readAt) {
        // Awaited, so the badges are updated after the mark. A failure is ignored, because it
        // shouldn't keep the member from opening the target.
        await socialLayer()
          .markNotificationRead(alert.id)
          .catch(() => {});
      }
      const target = targetOf(alert);
      // A kind without a target opens nothing, but it has still been marked as read.
      if (target) hub.nav.go(...target);
      hub.updateBadges();
    },
  });
  return undefined;
};

function alertRow(alert: SocialNotification): Markup {
  const { id, type, actor, text, createdAt, readAt } = alert;
  // This label replaces the button's content for screen readers, so it must repeat the name and
  // text and also say what the unread mark shows: “Unread: Ann likes your story”.
  const name = `${readAt ? "" : "Unread: "}${actor?.displayName ?? ""} ${text}`;
  // `hasOwn` sends unknown kinds to the general icon and ignores inherited names such as
  // `toString`, which a plain lookup would find.
  const kind: IconKey = Object.hasOwn(KIND_ICONS, type) ? KIND_ICONS[type] : "notifications";
  return html`<li data-key="${id}">
    <button type="button" data-action="alert" data-value="${id}" aria-label="${name}"
        ${attributes({ "data-unread": !readAt })}>
      <span class="social-alert-face">${avatar(actor ?? {})}${icon(kind)}</span>
      <span><strong>${actor?.displayName ?? "REROZORA"}</strong> ${text}<small>${rel(createdAt)}</small></span>
    </button>
  </li>`;
}
