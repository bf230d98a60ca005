/*
 * Turns the service's answer into the rows that the list shows: an empty title becomes
 * "Notification", and either `read` or `read_at` makes a row count as read.
 */
import { recordsOf, textOf, wordOf } from "../../kit/read";

export interface NotificationRow {
  id: string;
  title: string;
  body: string;
  at: string;
  isRead: boolean;
}

export const readNotifications = (answer: unknown): NotificationRow[] =>
  recordsOf(answer).map(({ id, title, body, created_at, read, read_at }) => ({
    id: wordOf(id),
    title: textOf(title) || "Notification",
    body: textOf(body),
    at: textOf(created_at),
    isRead: Boolean(read || read_at),
  }));
