/*
 * Lists, creates and changes creations in `zeduzururizi_creator_content`. The reading queries
 * share `CREATIONS`, which adds the creator's display name, and differ in their conditions on
 * owner, visibility and status. `create` inserts a bare row and `update` takes an existing id;
 * both then go through `write`, which applies the fields listed in `readers` and returns the row
 * as the other queries would.
 */
import type { Call } from "../call";
import type { Sql } from "../database/database";
import { type Fields, record, requiredText, text, textList, uuid } from "../input";
import { memberOf } from "../member";
import { notFound } from "../refusal";

/** A character, scenario or world that a member has made. */
export interface Creation {
  id: string;
  creator_user_id: string;
  creator_name: string | null;
  item_type: string;
  title: string;
  summary: string;
  payload: Fields;
  image_url: string;
}

/**
 * A left join, so that a creation whose creator has no profile is still found, with null as
 * `creator_name`.
 */
const CREATIONS = `
  select c.*, p.display_name as creator_name
    from zeduzururizi_creator_content c left join zeduzururizi_profiles p on p.user_id = c.creator_user_id`;
const IS_PUBLISHED = "c.status in ('Approved', 'Published')";

export function listPublic({ sql, body }: Call): Promise<Creation[]> {
  return sql.rows(
    `${CREATIONS} where c.visibility = 'Public' and ${IS_PUBLISHED} and c.item_type = $1 order by c.created_at desc, c.id`,
    [text(body.item_type)],
  );
}

/** For visitors of the public site: scenarios that anyone may see and start. */
export async function listFeatured({ sql, query }: Call): Promise<{ items: Creation[] }> {
  // Keeps the limit between 1 and 50. A missing, unreadable or zero limit becomes 20, while -5
  // becomes 1 and 200 becomes 50.
  const limit = Math.min(Math.max(Number(query.get("limit")) || 20, 1), 50);
  const items = await sql.rows<Creation>(
    `${CREATIONS} where c.visibility = 'Public' and ${IS_PUBLISHED} and c.item_type = 'scenario'
        and c.content_rating = 'SFW' and c.play_eligible
      order by c.created_at desc, c.id limit $1`,
    [limit],
  );
  return { items };
}

export function listOwn(call: Call): Promise<Creation[]> {
  return call.sql.rows(`${CREATIONS} where c.creator_user_id = $1 order by c.created_at desc, c.id`, [
    memberOf(call).id,
  ]);
}

/** A creation that this member may use: their own, or one that is published and not private. */
export function usableCreation(sql: Sql, id: unknown, memberId: string): Promise<Creation | undefined> {
  // An id that isn't a UUID becomes null, which equals no row, so the result is undefined rather
  // than a database error.
  return sql.row(
    `${CREATIONS} where c.id = $1 and (c.creator_user_id = $2 or (c.visibility <> 'Private' and ${IS_PUBLISHED}))`,
    [uuid(id), memberId],
  );
}

export async function create(call: Call): Promise<Creation> {
  const item = record(call.body.item);
  const itemType = requiredText(item.item_type, "Choose a type for this creation.");
  // Stores only what a row needs to exist. `write` fills in the rest, and the type is set here
  // because `readers` doesn't include it.
  const row = await call.sql.row<{ id: string }>(
    "insert into zeduzururizi_creator_content (creator_user_id, item_type, title) values ($1, $2, $3) returning id",
    [memberOf(call).id, itemType, requiredText(item.title, "Give this creation a name.")],
  );
  return write(call, row?.id ?? null, item);
}

export function update(call: Call): Promise<Creation> {
  return write(call, uuid(call.body.id), record(call.body.patch));
}

/**
 * The fields that the creator's page may change, and how each is read. It can't change a creation's type or visibility.
 */
const readers: Record<string, (value: unknown) => unknown> = {
  title: (value) => requiredText(value, "Give this creation a name."),
  summary: text,
  payload: record,
  tags: textList,
  content_rating: (value) => (value === "NSFW" ? "NSFW" : "SFW"),
  canon_mode: text,
  source_name: text,
};

async function write(call: Call, id: string | null, given: Fields): Promise<Creation> {
  // Fields that weren't sent keep their values. One sent as null is still read, so a null summary
  // becomes empty text.
  const changes = Object.entries(readers).filter(([field]) => given[field] !== undefined);
  const columns = changes.map(([field, read]) => [field, read(given[field])] as const);
  // The picture's address is also kept in a column of its own, which follows the payload: a new
  // payload without `image_url` empties it.
  if (given.payload !== undefined) columns.push(["image_url", text(record(given.payload).image_url)]);
  // `$1` and `$2` are the id and the member, so the values start at `$3`: title and summary give
  // `title = $3, summary = $4`. Column names come from `readers` and the line above, never from
  // the caller.
  const assignments = columns.map(([field], index) => `${field} = $${index + 3}`);
  const written = await call.sql.row<{ id: string }>(
    `update zeduzururizi_creator_content set ${[...assignments, "updated_at = call_time()"].join(", ")}
      where id = $1 and creator_user_id = $2 returning id`,
    [id, memberOf(call).id, ...columns.map(([, value]) => value)],
  );
  // Reads the row again, because `returning` couldn't supply the creator's name from the joined
  // table.
  const creation = written && (await call.sql.row<Creation>(`${CREATIONS} where c.id = $1`, [written.id]));
  // An unknown id, an id that isn't a UUID and another member's creation all end here alike.
  if (!creation) throw notFound();
  return creation;
}
