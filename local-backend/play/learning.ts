/*
 * Derives list entries, a memory and scene texts from the latest reply of a story. Each of the
 * three learning functions gets its material from latestSource, checks what is still missing,
 * writes that and ends with noteActivity. Entries and memories carry the reply's id as
 * sourceVariantId, which prevents learning the same reply twice and lets deleteFactsFrom find them
 * again.
 */
import { randomUUID } from "node:crypto";
import type { Call } from "../call";
import { type Fields, list, record } from "../input";
import { readDocuments, unwantedKeys, writeDocument } from "./documents";
import { listMessages, type Message, turnsOf } from "./messages";
import { touch } from "./rps";

/**
 * What the service learns from a story: the first sentence of the latest reply, stored as an entry with its source. It
 * learns from each reply only once, and never changes what members have written, locked or deleted.
 */
interface Source {
  reply: Message;
  turnId: string;
  sentence: string;
}

/**
 * Skips a last prompt that has no reply yet and takes the latest turn that has one. Within it the
 * selected reply counts, or the first if none is selected. A turn without a prompt is identified
 * by that reply's id.
 */
async function latestSource({ sql }: Call, rpId: string): Promise<Source | null> {
  const turn = turnsOf(await listMessages(sql, rpId)).findLast(({ replies }) => replies.length > 0);
  const reply = turn?.replies.find(({ is_selected }) => is_selected) ?? turn?.replies[0];
  if (!turn || !reply) return null;
  // The sentence ends at the first mark or line break: "No. Wait." gives "No.". Content that
  // begins with a line break gives an empty match, and then the whole content is used.
  const sentence = /^[^.!?\n]*[.!?]?/.exec(reply.content)?.[0].trim() || reply.content;
  return { reply, turnId: turn.prompt?.id ?? reply.id, sentence };
}

/**
 * The key is built from the list and the reply, not at random. So the same reply gives the same
 * key again, and a deleted entry can be recognised among the unwanted keys. The title is the first
 * six words of the sentence.
 */
const entryFrom = ({ reply, turnId, sentence }: Source, list: string) => ({
  id: randomUUID(),
  key: `${list}:${reply.id}`,
  title: sentence.split(" ").slice(0, 6).join(" "),
  description: sentence,
  authorship: "automatic",
  sourceVariantId: reply.id,
  sourceTurnId: turnId,
});

/** Adds an entry to each of these lists that has none from the latest reply yet. Returns the changed lists. */
export async function learnEntries(call: Call, rpId: string, type: string, lists: string[]): Promise<Fields> {
  const source = await latestSource(call, rpId);
  if (!source) return {};
  const document = record((await readDocuments(call.sql, rpId)).get(type));
  const unwanted = await unwantedKeys(call.sql, rpId);
  const changed: Fields = {};
  for (const name of lists) {
    const rows = list(document[name]);
    if (rows.some((row) => record(row).sourceVariantId === source.reply.id)) continue;
    const entry = entryFrom(source, name);
    if (unwanted.includes(entry.key)) continue;
    // A character needs a name, because the cast for later replies is drawn from the named ones
    // only.
    changed[name] = [...rows, name === "characters" ? { ...entry, name: "Someone in the story" } : entry];
  }
  if (Object.keys(changed).length > 0) {
    // Spreading the old document first keeps its other fields and lists, since writeDocument
    // replaces the payload.
    await writeDocument(call.sql, rpId, type, { ...document, ...changed });
    await noteActivity(call, rpId, type === "knowledge" ? "Knowledge" : "World Bible", source);
  }
  return changed;
}

export async function learnMemory(call: Call, rpId: string): Promise<void> {
  const source = await latestSource(call, rpId);
  const known = await call.sql.row(`select id from rp_memories where rp_id = $1 and "sourceVariantId" = $2`, [
    rpId,
    source?.reply.id,
  ]);
  // Any memory with this source counts as known, whoever wrote it.
  if (!source || known) return;
  const { title, description, key } = entryFrom(source, "memories");
  // deleteMemory records the key of a deleted memory, so this reply doesn't bring it back.
  if ((await unwantedKeys(call.sql, rpId)).includes(key)) return;
  await call.sql.rows(
    `insert into rp_memories (rp_id, title, what_happened, authorship, key, "sourceVariantId", "sourceTurnId")
     values ($1, $2, $3, 'automatic', $4, $5, $6)`,
    [rpId, title, description, key, source.reply.id, source.turnId],
  );
  await noteActivity(call, rpId, "Memory", source);
}

/** Fills the fields of the scene that are empty and not locked. */
export async function learnScene(call: Call, rpId: string): Promise<Fields> {
  const source = await latestSource(call, rpId);
  const scene = record((await readDocuments(call.sql, rpId)).get("scene"));
  const locks = record(scene.locks);
  // A field that has text isn't free, so a later reply doesn't replace it. With notes filled and
  // environment empty and unlocked, only environment changes.
  const free = ["notes", "environment"].filter((field) => !scene[field] && locks[field] !== true);
  if (!source || free.length === 0) return {};
  const changed = Object.fromEntries(free.map((field) => [field, source.sentence]));
  await writeDocument(call.sql, rpId, "scene", { ...scene, ...changed });
  await noteActivity(call, rpId, "Scene", source);
  return changed;
}

async function noteActivity(call: Call, rpId: string, type: string, { reply }: Source): Promise<void> {
  const activity = record((await readDocuments(call.sql, rpId)).get("activity"));
  const row = { id: randomUUID(), at: call.now, type, status: "completed", actor: "AI", sourceVariantId: reply.id };
  // The newest activity comes first.
  await writeDocument(call.sql, rpId, "activity", { ...activity, items: [row, ...list(activity.items)] });
  await touch(call, rpId);
}
