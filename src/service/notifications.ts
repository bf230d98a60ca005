/*
 * Turns the service's notification rows into records for display, counts the unread ones by
 * loading the whole list anew, and marks single ones as read.
 */
import { looseTextOf, recordsOf, textOf } from "../kit/read";
import type { Service } from "./service";

/** One notification for the member. */
export interface NotificationRow {
  id: string;
  title: string;
  body: string;
  at: string;
  /**
   * Either column is enough: a row with a `read_at` but no `read` counts as read.
   */
  isRead: boolean;
}

/** Newest first. */
export const listNotifications = async ({ edge }: Service): Promise<NotificationRow[]> =>
  recordsOf(await edge(NOTIFICATIONS, "list")).map(({ id, title, body, created_at, read, read_at }) => ({
    id: looseTextOf(id),
    title: textOf(title) || "Notification",
    body: textOf(body),
    at: textOf(created_at),
    isRead: Boolean(read || read_at),
  }));

/** The number of unread notifications, which every bell shows. */
export const unreadNotifications = async (service: Service): Promise<number> =>
  (await listNotifications(service)).filter(({ isRead }) => !isRead).length;

/**
 * The answer is ignored and no count is returned, so a new count takes another
 * `unreadNotifications` call.
 */
export async function markNotificationRead({ edge }: Service, id: string): Promise<void> {
  await edge(NOTIFICATIONS, "mark_read", { id });
}

const NOTIFICATIONS = "zeduzururizi-notifications";
