/*
 * Lists a member's notifications, newest first, and marks single ones as read.
 */
import type { Call } from "../call";
import { uuid } from "../input";
import { memberOf } from "../member";

export function listNotifications(call: Call): Promise<unknown[]> {
  return call.sql.rows(
    `select id, title, body, created_at, read_at is not null as read, read_at
       from notifications where user_id = $1 order by created_at desc, id`,
    [memberOf(call).id],
  );
}

export async function markNotificationRead(call: Call): Promise<void> {
  // Marking again keeps the first reading time. The id of another member's notification matches no
  // row, so nothing changes and no error is raised.
  await call.sql.rows(
    "update notifications set read_at = coalesce(read_at, call_time()) where user_id = $1 and id = $2",
    [memberOf(call).id, uuid(call.body.id)],
  );
}
