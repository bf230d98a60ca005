/*
 * Describes a row of `auth.users`, finds one by address and turns it into the record that clients
 * see.
 */
import type { Sql } from "../database/database";
import type { Fields } from "../input";

export interface Member {
  id: string;
  email: string;
  provider: string;
  metadata: Fields;
  /**
   * Null for members created by a provider sign-in; `passwordMatches` then fails for whatever is
   * typed.
   */
  password_hash: string | null;
  /**
   * Null until the address is confirmed, which blocks signing in with a password.
   */
  confirmed_at: Date | null;
  last_sign_in_at: Date | null;
  created_at: Date;
  updated_at: Date;
}

export function memberByEmail(sql: Sql, email: string): Promise<Member | undefined> {
  return sql.row<Member>("select * from auth.users where email = $1", [email.trim().toLowerCase()]);
}

/** The member record that the client library hands to its callers. */
export function publicMember(member: Member) {
  // Fields are listed one by one, so `password_hash` and columns added later do not reach the
  // client by accident.
  return {
    id: member.id,
    aud: "authenticated",
    role: "authenticated",
    email: member.email,
    phone: "",
    email_confirmed_at: member.confirmed_at,
    confirmed_at: member.confirmed_at,
    last_sign_in_at: member.last_sign_in_at,
    app_metadata: { provider: member.provider, providers: [member.provider] },
    user_metadata: member.metadata,
    identities: [],
    created_at: member.created_at,
    updated_at: member.updated_at,
    is_anonymous: false,
  };
}
