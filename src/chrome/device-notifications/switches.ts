/*
 * Defines which notification switches exist, in the order and sections in which the settings page
 * draws them, and how stored choices are read. The defaults are derived from the same list, so a
 * new entry needs no second place. Stored values win over defaults, and a switch that was never
 * stored takes its default.
 */
import { type Fields, recordOf } from "../../kit/read";
import type { IconKey } from "../icons/keys";

/**
 * Under another name, choices already stored would no longer be found, and the defaults would
 * apply.
 */
export const SWITCHES_KEY = "rerozora-notification-settings";

/**
 * `key` is the property name in the stored record. Renaming one puts that switch back to its
 * default.
 */
export interface Switch {
  key: string;
  label: string;
  caption?: string;
  icon: IconKey;
  /** Off until the member turns it on. All other switches are on at first. */
  off?: true;
}

/**
 * Keys must be unique across all sections, because they end up in one flat record.
 */
export const SWITCHES: readonly (readonly [section: string, switches: readonly Switch[]])[] = [
  [
    "Notification Types",
    [
      { key: "messages", label: "New messages", icon: "notification_new_message" },
      { key: "comments", label: "Comments on your content", icon: "notification_comments" },
      { key: "mentions", label: "Mentions", icon: "notification_mentions" },
      { key: "followers", label: "Followers", icon: "notification_followers" },
      { key: "approvals", label: "Scenario approvals", icon: "notification_scenario_approvals" },
      { key: "system", label: "System updates", icon: "notification_system_updates" },
      { key: "announcements", label: "Announcements", icon: "notification_announcements" },
    ],
  ],
  [
    "Delivery",
    [
      {
        key: "inApp",
        label: "In-app notifications",
        caption: "Show notifications in the app",
        icon: "notification_in_app",
      },
      {
        key: "push",
        label: "Push notifications",
        caption: "Receive notifications on your device",
        icon: "notification_push",
      },
      {
        key: "email",
        label: "Email notifications",
        caption: "Receive important updates by email",
        icon: "notification_email",
        off: true,
      },
    ],
  ],
  [
    "Preferences",
    [
      { key: "sound", label: "Notification sound", icon: "notification_sounds" },
      { key: "previews", label: "Show message previews", icon: "notification_message_preview" },
    ],
  ],
];

/**
 * A missing `off` gives true and `off: true` gives false, so only `email` starts as off. With
 * `{"sound":false}` stored, `readSwitches` gives false for `sound` and `email`, and true for the
 * other ten.
 */
const DEFAULTS = Object.fromEntries(SWITCHES.flatMap(([, switches]) => switches.map(({ key, off }) => [key, !off])));

/** The stored switches over the defaults. Keys that this version doesn't know are kept. */
export const readSwitches = (value: unknown): Fields => ({ ...DEFAULTS, ...recordOf(value) });
