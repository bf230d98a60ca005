/*
 * Reads and updates the RPs of the signed-in member. Both queries that read them filter by the
 * member's id, and updateRp goes through ownRp before it writes. touch takes a bare id without
 * such a check, so its callers must have established ownership first.
 */
import type { Call } from "../call";
import { record, uuid } from "../input";
import { memberOf } from "../member";
import { notFound } from "../refusal";

export interface Rp {
  id: string;
  user_id: string;
  title: string;
  scenario_id: string | null;
  scenario_name: string;
  persona_id: string | null;
  persona_name: string;
  reply_length: string;
  archived: boolean;
  status: string;
  updated_at: Date;
}

const FIELDS = `id, user_id, title, scenario_id, scenario_name, persona_id, persona_name, reply_length, archived, status,
  created_at, updated_at`;

export function listRps(call: Call): Promise<Rp[]> {
  // The id decides between RPs with the same time, which keeps the order stable.
  return call.sql.rows(`select ${FIELDS} from rps where user_id = $1 order by updated_at desc, id`, [
    memberOf(call).id,
  ]);
}

export async function ownRp(call: Call, id: unknown): Promise<Rp> {
  const rp = await call.sql.row<Rp>(`select ${FIELDS} from rps where id = $1 and user_id = $2`, [
    uuid(id),
    memberOf(call).id,
  ]);
  // An RP of another member gives the same answer as one that doesn't exist.
  if (!rp) throw notFound();
  return rp;
}

/** To be called after each change to an RP or its content: the time of the last change is the RP's revision. */
export async function touch(call: Call, rpId: string): Promise<void> {
  await call.sql.rows("update rps set updated_at = call_time() where id = $1", [rpId]);
}

/** With an empty patch, only checks that the RP still exists. */
export async function updateRp(call: Call): Promise<void> {
  const rp = await ownRp(call, call.body.id);
  const patch = record(call.body.patch);
  // The update below writes all five columns, so it starts from the stored values. A field that is
  // missing from the patch or has the wrong type, null included, keeps what was stored.
  const changed = { ...rp };
  for (const field of ["title", "reply_length", "persona_id", "persona_name"] as const) {
    if (typeof patch[field] === "string") changed[field] = patch[field];
  }
  if (typeof patch.archived === "boolean") changed.archived = patch.archived;
  // This must come before the update, which would set a new revision even if no value differs.
  if (Object.keys(patch).length === 0) return;
  await call.sql.rows(
    `update rps set title = $2, reply_length = $3, persona_id = $4, persona_name = $5, archived = $6,
       updated_at = call_time() where id = $1`,
    [rp.id, changed.title, changed.reply_length, changed.persona_id, changed.persona_name, changed.archived],
  );
}
