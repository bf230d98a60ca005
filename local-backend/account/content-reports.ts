/*
 * Stores a member's report about a piece of public content, once the reason and the target have
 * been checked.
 */
import type { Call } from "../call";
import { text, uuid } from "../input";
import { memberOf } from "../member";
import { notFound, Refusal } from "../refusal";

/**
 * Compared exactly, and before the database is asked; another reason gets 400.
 */
const REASONS = ["hate_harassment", "prohibited_adult_content", "illegal_content", "copyright_ip", "other"];

export async function reportContent(call: Call) {
  const { target_type, target_id, reason, details, source } = call.body;
  if (!REASONS.includes(text(reason))) throw new Refusal(400, "Choose a reason.");
  // The type has to fit the id as well. An item that isn't public gets the same 404 as one that
  // doesn't exist, so the answer doesn't reveal it.
  const target = await call.sql.row(
    "select 1 from zeduzururizi_creator_content where id = $1 and item_type = $2 and visibility = 'Public'",
    [uuid(target_id), text(target_type)],
  );
  if (!target) throw notFound();
  const report = await call.sql.row<{ id: string }>(
    `insert into content_reports (user_id, target_type, target_id, reason, details, source)
     values ($1, $2, $3, $4, $5, $6) returning id`,
    [memberOf(call).id, target_type, target_id, reason, text(details), text(source)],
  );
  return { ok: true, report };
}
