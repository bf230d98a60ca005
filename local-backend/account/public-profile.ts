/*
 * Lets members read and edit their public profile. An update fills the gaps in the request from
 * the stored row and then writes all five fields. Edits and the availability check share
 * handleProblem, so both give the same reasons.
 */
import type { Call } from "../call";
import { text } from "../input";
import { memberOf } from "../member";
import { Refusal } from "../refusal";
import { handleProblem } from "./handles";

interface Profile {
  display_name: string;
  handle: string;
  bio: string;
  website: string;
  social_handle: string;
}

/**
 * Used by the select and by the returning clause, so that a read and an update answer in the same
 * shape.
 */
const FIELDS = "display_name, handle, bio, website, social_handle";

function readProfile(call: Call): Promise<Profile | undefined> {
  return call.sql.row(`select ${FIELDS} from zeduzururizi_profiles where user_id = $1`, [memberOf(call).id]);
}

export async function getProfile(call: Call): Promise<{ profile?: Profile }> {
  return { profile: await readProfile(call) };
}

/** Fields that are not sent stay as they are. */
export async function updateProfile(call: Call): Promise<{ profile?: Profile }> {
  const before = await readProfile(call);
  if (!before) throw new Refusal(409, "Finish account registration before editing your profile.");
  // Only undefined counts as not sent. A request with an empty bio clears the bio, and one without
  // a bio keeps the stored text.
  const sent = (field: keyof Profile) =>
    call.body[field] === undefined ? before[field] : text(call.body[field]).trim();

  const handle = sent("handle").toLowerCase();
  // An unchanged handle isn't checked again, so a longer one from registration, which allows 30
  // characters, doesn't block changes to the other fields.
  const problem = handle === before.handle ? null : await handleProblem(call.sql, handle, memberOf(call).id);
  if (problem) throw new Refusal(409, problem);
  // Reached with an empty name or one of spaces only, since the value has been trimmed.
  if (!sent("display_name")) throw new Refusal(400, "Enter a display name.");
  const profile = await call.sql.row<Profile>(
    `update zeduzururizi_profiles set display_name = $2, handle = $3, bio = $4, website = $5, social_handle = $6
      where user_id = $1 returning ${FIELDS}`,
    [memberOf(call).id, sent("display_name"), handle, sent("bio"), sent("website"), sent("social_handle")],
  );
  return { profile };
}

export async function checkHandle(call: Call): Promise<{ available: boolean; reason?: string }> {
  const handle = text(call.body.handle).trim().toLowerCase();
  // The member's own handle counts as available, in whatever capitals it is typed.
  if (handle === (await readProfile(call))?.handle) return { available: true };
  const reason = await handleProblem(call.sql, handle, memberOf(call).id);
  return reason ? { available: false, reason } : { available: true };
}
