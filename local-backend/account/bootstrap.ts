/*
 * Tells the page who the member is and whether the account is blocked. The refusal from the access
 * check becomes a flag here, so the role and profile are returned either way.
 */
import type { Call } from "../call";
import { text } from "../input";
import { memberOf } from "../member";
import { accessRefusal } from "./access";

/**
 * Another stored role, or none, is reported as Member.
 */
const ROLES = ["Owner", "Admin"];

interface Row {
  role: string | null;
  display_name: string | null;
  handle: string | null;
  bio: string | null;
  avatar_url: string | null;
}

/** The member's role and profile. Also works while the account is blocked. */
export async function bootstrapAccount(call: Call) {
  const { id, email } = memberOf(call);
  // The left joins keep the row of a member who has no account or public profile yet, with nulls
  // in those columns.
  const row = await call.sql.row<Row>(
    `select a.role, p.display_name, p.handle, p.bio, p.avatar_url
       from auth.users u left join profiles a on a.id = u.id left join zeduzururizi_profiles p on p.user_id = u.id
      where u.id = $1`,
    [id],
  );
  const blocked = await accessRefusal(call.sql, id, text(call.body.client_distribution) || "DIRECT");
  const { role, ...profile } = row ?? { role: null };
  return {
    blocked: blocked !== null,
    role: role && ROLES.includes(role) ? role : "Member",
    user: { email },
    profile,
  };
}
