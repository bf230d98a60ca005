/*
 * Copies one story, up to a chosen message, into a new rps row. The messages are filtered first,
 * then memories and documents are read whole, and one map of old to new ids is applied to all of
 * them before they are inserted. The rps row has to come first, because its id takes the place of
 * the original's in every other row.
 */
import { randomUUID } from "node:crypto";
import type { Call } from "../call";
import { type Fields, uuid } from "../input";
import { notFound } from "../refusal";
import { containsMessage, listMessages, type Message, turnsOf } from "./messages";
import { ownRp } from "./rps";

/** Copies an RP up to this message, with only the chosen replies. */
export async function cloneFromMessage(call: Call): Promise<{ rp_id: string }> {
  const { sql, body } = call;
  const original = await ownRp(call, body.rp_id);
  const messages = await listMessages(sql, original.id);
  // The message is looked up before anything is written, so an unknown message_id leaves no
  // half-made copy behind.
  const end = messages.find(({ id }) => id === uuid(body.message_id));
  if (!end) throw notFound();
  const story = storyUpTo(end, messages);

  const copy = await sql.row<{ id: string }>(
    `insert into rps (user_id, title, scenario_id, scenario_name, persona_id, persona_name, reply_length)
     select user_id, title || ' (copy)', scenario_id, scenario_name, persona_id, persona_name, reply_length
       from rps where id = $1 returning id`,
    [original.id],
  );
  if (!copy) throw notFound();
  const memories = await sql.rows<Fields>("select * from rp_memories where rp_id = $1", [original.id]);
  const documents = await sql.rows<Fields>("select * from rp_documents where rp_id = $1", [original.id]);

  // Rows refer to each other in their columns and deep inside their documents. So the ids are replaced in the text of
  // all rows.
  const newIds = new Map([[original.id, copy.id]]);
  // An id that several rows share, such as a turn_group, gets a single replacement, which keeps
  // the copied rows linked. The type check skips null and missing values.
  for (const id of [...story, ...memories].flatMap((row) => [row.id, row.turn_group])) {
    if (typeof id === "string" && !newIds.has(id)) newIds.set(id, randomUUID());
  }
  // An id without an entry in the map stays as it is, so user_id still names the same member.
  const insert = (table: string, rows: object[]) =>
    sql.rows(`insert into ${table} select * from json_populate_recordset(null::${table}, $1)`, [
      JSON.stringify(rows).replace(/[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}/g, (id) => newIds.get(id) ?? id),
    ]);
  await insert("rp_messages", story);
  await insert("rp_memories", memories);
  await insert("rp_documents", documents);
  return { rp_id: copy.id };
}

function storyUpTo(end: Message, messages: Message[]): Message[] {
  const lastTurn = turnsOf(messages).find((turn) => containsMessage(turn, end.id));
  // When the copy ends at a reply, the other replies of its turn are dropped, even the selected
  // one. With replies A (selected) and B, ending at B keeps the prompt and B.
  const rejected = end.role === "assistant" ? (lastTurn?.replies ?? []) : [];
  const kept = messages.filter(
    (message) =>
      message === end || (message.position < end.position && message.is_selected && !rejected.includes(message)),
  );
  const ids = new Set(kept.map(({ id }) => id));
  // A filtered-out parent has no new id, so a link to it would lead from the copy back into the
  // original story. It becomes null instead.
  return kept.map((message) => ({
    ...message,
    is_selected: true,
    client_request_id: null,
    parent_message_id:
      message.parent_message_id && ids.has(message.parent_message_id) ? message.parent_message_id : null,
  }));
}
