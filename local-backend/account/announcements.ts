/*
 * Reads the announcements whose placement is the one named in the request; the id settles the
 * order of those created at the same moment.
 */
import type { Call } from "../call";
import { text } from "../input";

/** The announcements for this page, newest first. */
export async function listAnnouncements({ sql, body }: Call): Promise<{ announcements: unknown[] }> {
  const announcements = await sql.rows(
    `select id, version, title, body, badge, tone, cta_label, cta_path, dismissible
       from announcements where placement = $1 order by created_at desc, id`,
    [text(body.placement)],
  );
  return { announcements };
}
