/*
 * Watches the database for changes in the social tables and reacts to each after a delay. A
 * reaction doesn't rely on the change for more than its key: it reads the current state in its own
 * transaction, then accepts a request or goes on to answer. What it writes is again a change in
 * these tables, so one reaction can lead to another until nothing is left to do.
 */
import type { Database, RowChange, Sql } from "../database/database";
import { isSampleMember, SAMPLE_MEMBERS } from "./texts";
import { say } from "./welcome";

const REPLY_DELAY = 2500;

/**
 * Sample members accept requests, read messages and answer them until they have sent all their texts. Returns a
 * function that stops this.
 */
export async function startAutoReplies(database: Database): Promise<() => Promise<void>> {
  const waiting = new Set<ReturnType<typeof setTimeout>>();
  const stop = await database.onChange((change) => {
    // Testing for a topic first leaves only row changes, which have a table and a type.
    if ("topic" in change || !change.table.startsWith("zeduzururizi_social_") || change.type === "DELETE") return;
    const timer = setTimeout(() => {
      waiting.delete(timer);
      // Nothing awaits this promise, so an error that isn't caught here would be an unhandled
      // rejection.
      react(database, change).catch(console.error);
    }, REPLY_DELAY);
    waiting.add(timer);
  });
  return async () => {
    for (const timer of waiting) clearTimeout(timer);
    await stop();
  };
}

async function react(database: Database, { table, type, key }: RowChange): Promise<void> {
  const { thread_id: thread, user_id: member } = key;
  if (!thread) return;
  await database.transaction({ now: new Date(), memberId: null }, async (sql) => {
    if (table === "zeduzururizi_social_members" && type === "INSERT" && isSampleMember(member)) {
      // Only an open request is accepted. One that was joined or declined during the delay stays
      // as it is.
      await sql.rows(
        `update zeduzururizi_social_members set joined_at = now(), last_read_at = now()
         where thread_id = $1 and user_id = $2 and joined_at is null and declined_at is null`,
        [thread, member],
      );
    } else await answer(sql, thread);
  });
}

async function answer(sql: Sql, thread: string): Promise<void> {
  const members = await sql.rows<{ user_id: string; is_joined: boolean }>(
    `select m.user_id, m.joined_at is not null as is_joined from zeduzururizi_social_members m
     join zeduzururizi_social_threads t on t.id = m.thread_id where t.id = $1 and t.kind = 'direct'`,
    [thread],
  );
  const author = members.find(({ user_id }) => isSampleMember(user_id))?.user_id;
  if (!author || members.length !== 2 || !members.every(({ is_joined }) => is_joined)) return;
  const said = await sql.rows<{ sender_user_id: string }>(
    "select sender_user_id from zeduzururizi_social_messages where thread_id = $1 order by created_at",
    [thread],
  );
  // The number of texts sent so far is the index of the next one. With four texts and one sent,
  // next is the second text; with four sent, it is undefined.
  const own = said.filter(({ sender_user_id }) => sender_user_id === author).length;
  const next = SAMPLE_MEMBERS[author]?.[own];
  // Changes nothing if there is nothing new to read. Otherwise this change would start the next reaction, without end.
  await sql.rows(
    `update zeduzururizi_social_members m set last_read_at = now() where thread_id = $1 and user_id = $2 and exists (
       select from zeduzururizi_social_messages s where s.thread_id = $1 and s.sender_user_id <> $2
         and s.created_at > coalesce(m.last_read_at, '-infinity'))`,
    [thread, author],
  );
  // Two quick messages get one answer, because the second reaction finds the author's own text
  // last. A conversation without messages passes this test too, so the author opens it once both
  // have joined.
  if (next && said.at(-1)?.sender_user_id !== author) await say(sql, thread, author, next);
}
