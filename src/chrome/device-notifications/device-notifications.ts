import { type Fields, isRecord, looseTextOf, numberOf, textOf } from "../../kit/read";

/**
 * A demo notification, which exists only on this device. Notifications from the service are in
 * `account/notifications/`, and those about other members in `social/people/notifications.ts`.
 */
export interface DeviceNotification {
  id: number;
  type: string;
  title: string;
  text: string;
  /** `portrait`, `landscape`, or any other text for the icon of the type. */
  art: string;
  read: boolean;
  rpId: string;
  created: string;
  demo: boolean;
}

export const NOTIFICATIONS_KEY = "rerozora-notifications";

/**
 * The stored rows, or samples if none were ever stored. An empty list stays empty: the member has deleted them all.
 * Changes are made to these rows, so that fields which this version doesn't know are kept.
 */
export const notificationRows = (value: unknown): Fields[] =>
  Array.isArray(value) ? value.filter(isRecord) : samples(Date.now());

export const readNotification = (row: Fields): DeviceNotification => ({
  id: numberOf(row.id, Number.NaN),
  type: textOf(row.type),
  title: textOf(row.title),
  text: textOf(row.text),
  art: textOf(row.art),
  read: Boolean(row.read),
  rpId: looseTextOf(row.rpId),
  created: textOf(row.created),
  demo: row.demo === true,
});

const HOUR = 60;
const SAMPLES: readonly [type: string, title: string, text: string, minutesAgo: number, rpId?: string][] = [
  ["message", "New message", "Elowen sent you a message in Silent Forest", 2],
  ["approval", "Scenario approved", "Your scenario “A New Beginning” has been approved!", HOUR],
  ["comment", "New comment", "Noor commented on your scenario “After the Mission”", 3 * HOUR],
  ["follower", "New follower", "Tomás followed you", 5 * HOUR],
  ["update", "RP update", "City of Lights has a new chapter available.", 8 * HOUR, "2"],
  ["mention", "Mention", "Elowen mentioned you in a comment", 12 * HOUR],
  ["announcement", "Announcement", "New feature: Scenario Tags are now available!", 24 * HOUR],
  ["system", "System", "Your account settings were updated.", 48 * HOUR],
];
const SAMPLE_ART: Record<string, string> = { message: "portrait", update: "landscape" };
const READ_SAMPLES = new Set(["announcement", "system"]);

const samples = (now: number) =>
  SAMPLES.map(([type, title, text, minutesAgo, rpId = "1"], at) => ({
    id: at + 1,
    type,
    title,
    text,
    art: SAMPLE_ART[type] ?? "✦",
    read: READ_SAMPLES.has(type),
    rpId,
    created: new Date(now - minutesAgo * 60_000).toISOString(),
    demo: true,
  })) satisfies DeviceNotification[];
