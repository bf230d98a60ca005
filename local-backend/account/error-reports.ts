/*
 * Stores an error report from a client under the member's id, with unusable values replaced
 * instead of refused.
 */
import type { Call } from "../call";
import { text, uuid } from "../input";
import { memberOf } from "../member";
import { Refusal } from "../refusal";

/**
 * These are columns and request fields at once, and they become part of the SQL text, so they must
 * stay constants. A new name needs a new placeholder too: four values come first, and these seven
 * make eleven.
 */
const TEXTS = [
  "platform",
  "event_kind",
  "error_code",
  "component_key",
  "screen_key",
  "app_version",
  "fingerprint",
] as const;

/** A report sent again after its answer was lost is stored once. */
export async function storeErrorReport(call: Call): Promise<void> {
  const { client_event_id, http_status, fatal } = call.body;
  if (!uuid(client_event_id)) throw new Refusal(400, "This report has no id.");
  await call.sql.rows(
    `insert into error_reports (user_id, client_event_id, http_status, fatal, ${TEXTS.join(", ")})
     values ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11) on conflict do nothing`,
    [
      memberOf(call).id,
      client_event_id,
      typeof http_status === "number" ? http_status : null,
      fatal === true,
      ...TEXTS.map((field) => text(call.body[field])),
    ],
  );
}
