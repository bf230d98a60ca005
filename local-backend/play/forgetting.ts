/*
 * Removes what a story holds from given replies, matching them by sourceVariantId in two places:
 * the rows of rp_memories and the lists inside each stored document. One rule is applied to all
 * lists of a document, which is written back only if that changed it.
 */
import { isProtected } from "../../src/service/protected";
import type { Sql } from "../database/database";
import { type Fields, isRecord, record, text } from "../input";
import { readDocuments, writeDocument } from "./documents";

/** Deletes the facts that the story has learned from these replies. What members wrote or protected stays. */
export async function deleteFactsFrom(sql: Sql, rpId: string, replies: Set<string>): Promise<void> {
  const learned = await sql.rows<{ id: string; original_context: unknown }>(
    `select id, original_context from rp_memories
     where rp_id = $1 and authorship <> 'manual' and "sourceVariantId" = any($2)`,
    [rpId, [...replies]],
  );
  // A memory carries its protection in original_context, while a document's row is itself passed
  // to isProtected.
  const forgotten = learned.filter(({ original_context: context }) => !isProtected(record(context)));
  await sql.rows("delete from rp_memories where id = any($1)", [forgotten.map(({ id }) => id)]);
  const isFromReplies = (row: unknown): row is Fields => isRecord(row) && replies.has(text(row.sourceVariantId));
  for (const [type, document] of await readDocuments(sql, rpId)) {
    // Activity rows stay as a log and only change their status. In the other documents a matching
    // row goes, unless it is manual or protected.
    const changed = mapLists(document, (rows) =>
      type === "activity"
        ? rows.map((row) => (isFromReplies(row) ? { ...row, status: "source-removed" } : row))
        : rows.filter((row) => !isFromReplies(row) || isManual(row) || isProtected(row)),
    );
    // Comparing the texts works because mapLists keeps the order of the keys.
    if (JSON.stringify(changed) !== JSON.stringify(document)) await writeDocument(sql, rpId, type, changed);
  }
}

function isManual(row: Fields): boolean {
  return row.authorship === "manual" || row.source_kind === "User-created";
}

function mapLists(document: Fields, change: (rows: unknown[]) => unknown[]): Fields {
  return Object.fromEntries(
    Object.entries(document).map(([key, value]) => [key, Array.isArray(value) ? change(value) : value]),
  );
}
