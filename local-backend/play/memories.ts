/*
 * Lists, adds, changes and deletes the memories of a story. Adding and changing share write, which
 * sets only the columns named in FIELDS. Changing and deleting start at storedMemory, which finds
 * the story through the row, since the request names only the memory. Each change that goes
 * through ends with touch.
 */
import type { Call } from "../call";
import type { Sql } from "../database/database";
import { type Fields, record, uuid } from "../input";
import { notFound } from "../refusal";
import { addUnwantedKeys } from "./documents";
import { ownRp, touch } from "./rps";

/** The fields of a memory that members can write. Its source is recorded by the service and stays. */
const FIELDS = [
  "title",
  "what_happened",
  "memory_type",
  "importance",
  "who_remembers",
  "who_involved",
  "story_when",
  "story_where",
  "emotional_weight",
  "current_relevance",
  "original_context",
];
/**
 * These values are sent as JSON text; the other fields are turned into plain strings.
 */
const JSON_FIELDS = ["who_remembers", "who_involved", "original_context"];

export function listMemories(sql: Sql, rpId: string): Promise<Fields[]> {
  return sql.rows("select * from rp_memories where rp_id = $1 order by created_at, id", [rpId]);
}

/**
 * Inserts a bare row and then fills it like a patch, so both ways follow the same rules for
 * fields.
 */
export async function addMemory(call: Call): Promise<{ id: string }> {
  const rp = await ownRp(call, call.body.rp_id);
  const memory = await call.sql.row<{ id: string }>("insert into rp_memories (rp_id) values ($1) returning id", [
    rp.id,
  ]);
  if (!memory) throw notFound();
  return write(call, rp.id, memory.id, record(call.body.memory));
}

export async function updateMemory(call: Call): Promise<{ id: string }> {
  const memory = await storedMemory(call);
  if (!memory) throw notFound();
  return write(call, memory.rp_id, memory.id, record(call.body.patch));
}

/** Deleting a missing memory succeeds, because a page whose save failed half-way sends everything again. */
export async function deleteMemory(call: Call): Promise<void> {
  const memory = await storedMemory(call);
  if (!memory) return;
  await call.sql.rows("delete from rp_memories where id = $1", [memory.id]);
  // Records the key so that learnMemory doesn't learn the same memory again from its reply.
  if (memory.key) await addUnwantedKeys(call.sql, memory.rp_id, [memory.key]);
  await touch(call, memory.rp_id);
}

type StoredMemory = { id: string; rp_id: string; key: string | null };

async function storedMemory(call: Call): Promise<StoredMemory | undefined> {
  const memory = await call.sql.row<StoredMemory>("select id, rp_id, key from rp_memories where id = $1", [
    uuid(call.body.id),
  ]);
  // The check uses the rp_id of the stored row and has to pass before a caller changes anything.
  if (memory) await ownRp(call, memory.rp_id);
  return memory;
}

async function write(call: Call, rpId: string, id: string, given: Fields): Promise<{ id: string }> {
  // Null counts as not given, so it leaves the column as it is, while an empty string is written.
  const fields = FIELDS.filter((field) => given[field] !== undefined && given[field] !== null);
  if (fields.length > 0) {
    const values = fields.map((field) =>
      JSON_FIELDS.includes(field) ? JSON.stringify(given[field]) : String(given[field]),
    );
    // Column names come from FIELDS and never from the request. The id takes $1, so the values
    // start at $2: title and importance give "title = $2, importance = $3".
    const assignments = fields.map((field, index) => `${field} = $${index + 2}`);
    await call.sql.rows(`update rp_memories set ${assignments.join(", ")} where id = $1`, [id, ...values]);
  }
  await touch(call, rpId);
  return { id };
}
