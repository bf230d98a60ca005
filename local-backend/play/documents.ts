/*
 * Stores the parts of a story as one JSON payload for each pair of rp_id and doc_type. Callers
 * read a payload, change the object and write it back whole, so whatever they leave out is gone.
 * saveState does this for a member's page and also records which keyed rows have vanished, in a
 * document of its own that readState doesn't return.
 */
import type { Call } from "../call";
import type { Sql } from "../database/database";
import { type Fields, isRecord, list, record, text, textList } from "../input";
import { Refusal } from "../refusal";
import { ownRp, touch } from "./rps";

/** The parts of a story's state; the last two are written by the service alone. */
const STATE = ["scene", "world_bible", "relationship", "knowledge", "imports", "activity"];
/**
 * Depends on the order of STATE: a new part that members may not write belongs after the first
 * four.
 */
const WRITTEN_BY_MEMBERS = STATE.slice(0, 4);

/**
 * A part that has no row yet comes back as an empty object, so the result has all six keys of
 * STATE.
 */
export async function readState(sql: Sql, rpId: string): Promise<Record<string, Fields>> {
  const stored = await readDocuments(sql, rpId);
  return Object.fromEntries(STATE.map((type) => [type, stored.get(type) ?? {}]));
}

export async function readDocuments(sql: Sql, rpId: string): Promise<Map<string, Fields>> {
  const rows = await sql.rows<{ doc_type: string; payload: Fields }>(
    "select doc_type, payload from rp_documents where rp_id = $1",
    [rpId],
  );
  return new Map(rows.map(({ doc_type, payload }) => [doc_type, payload]));
}

/**
 * The upsert needs a unique constraint on rp_id and doc_type. Nothing is merged with the earlier
 * payload.
 */
export async function writeDocument(sql: Sql, rpId: string, type: string, payload: Fields): Promise<void> {
  await sql.rows(
    `insert into rp_documents (rp_id, doc_type, payload) values ($1, $2, $3)
     on conflict (rp_id, doc_type) do update set payload = excluded.payload`,
    [rpId, type, payload],
  );
}

/** Replaces the whole document with the one from the member's page. */
export async function saveState(call: Call): Promise<{ ok: true }> {
  const rp = await ownRp(call, call.body.rp_id);
  const type = text(call.body.doc_type);
  if (!WRITTEN_BY_MEMBERS.includes(type)) throw new Refusal(400, "This part of the story cannot be saved.");
  // A shallow copy, so that removing fields leaves the request body as it was.
  const payload = { ...record(call.body.payload) };
  for (const field of call.settings.forgottenFields) delete payload[field];
  const kept = new Set(keysIn(payload));
  // The old document has to be read before writeDocument overwrites it. If it holds the keys a and
  // b and the page sends only b, then a is recorded as deleted.
  const deleted = keysIn((await readDocuments(call.sql, rp.id)).get(type)).filter((key) => !kept.has(key));
  await addUnwantedKeys(call.sql, rp.id, deleted);
  await writeDocument(call.sql, rp.id, type, payload);
  await touch(call, rp.id);
  return { ok: true };
}

/** The keys of learned entries that the member has deleted. They aren't learned again. */
const UNWANTED = "unwanted";

export async function unwantedKeys(sql: Sql, rpId: string): Promise<string[]> {
  return textList(record((await readDocuments(sql, rpId)).get(UNWANTED)).keys);
}

/**
 * Merges without duplicates: known [a] and new [a, b] are stored as [a, b].
 */
export async function addUnwantedKeys(sql: Sql, rpId: string, keys: string[]): Promise<void> {
  if (keys.length === 0) return;
  const known = await unwantedKeys(sql, rpId);
  await writeDocument(sql, rpId, UNWANTED, { keys: [...new Set([...known, ...keys])] });
}

/** The keys of all rows in a document's lists that have one. */
const keysIn = (document: unknown): string[] =>
  Object.values(record(document))
    .flatMap(list)
    .flatMap((row) => (isRecord(row) && text(row.key) ? [text(row.key)] : []));
