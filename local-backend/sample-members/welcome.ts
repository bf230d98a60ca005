/*
 * Writes the first social rows of a new member, all through the Sql that the caller passes. A
 * conversation is one thread with two member rows, and say adds the messages, also for the
 * automatic replies. The caller needs an open transaction, because say switches the acting member
 * with a setting that lasts only until the transaction ends.
 */
import type { Sql } from "../database/database";
import { HOLLIS, IMARA, ROSALIND, SAMPLE_MEMBERS } from "./texts";

/** Gives a new member a feed, a conversation with a first message, and a message request. */
export async function welcomeMember(sql: Sql, member: string): Promise<void> {
  for (const author of [HOLLIS, ROSALIND]) {
    await sql.rows("insert into rerozora_community_follows (follower_user_id, followed_user_id) values ($1, $2)", [
      member,
      author,
    ]);
  }
  const thread = await startConversation(sql, HOLLIS, member, true);
  await startConversation(sql, IMARA, member, false);
  await say(sql, thread, HOLLIS, SAMPLE_MEMBERS[HOLLIS]?.[0] ?? "Hello.");
}

async function startConversation(sql: Sql, author: string, member: string, isAccepted: boolean): Promise<string> {
  // Sorting the two ids gives a pair the same direct_key whoever starts: a with b and b with a
  // both become "a:b".
  const thread = await sql.row<{ id: string }>(
    `insert into zeduzururizi_social_threads (kind, owner_user_id, direct_key) values ('direct', $1, $2) returning id`,
    [author, [author, member].sort().join(":")],
  );
  if (!thread) throw new Error("The conversation was not stored.");
  // The author joins at once. Without isAccepted, the member's joined_at stays null, which marks
  // an open request.
  await sql.rows(
    `insert into zeduzururizi_social_members (thread_id, user_id, invited_by, joined_at)
     values ($1, $2, null, now()), ($1, $3, $2, case when $4 then now() end)`,
    [thread.id, author, member, isAccepted],
  );
  return thread.id;
}

/** Writes as the author, because the rules of conversations also apply to sample members. */
export async function say(sql: Sql, thread: string, author: string, body: string): Promise<void> {
  const before = await sql.row<{ member: string }>("select current_setting('call.member', true) as member");
  const act = (id: string) => sql.rows("select set_config('call.member', $1, true)", [id]);
  await act(author);
  await sql.rows("insert into zeduzururizi_social_messages (thread_id, sender_user_id, body) values ($1, $2, $3)", [
    thread,
    author,
    body,
  ]);
  // Puts the earlier member back, so that later statements of the transaction don't act as the
  // author.
  await act(before?.member ?? "");
}
