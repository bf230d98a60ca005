/*
 * Decides from the account status and the accepted policies whether a member may use the service.
 * One function returns the refusal as a value, for callers that only report it, and the other
 * throws it.
 */
import type { Sql } from "../database/database";
import { Refusal } from "../refusal";
import { hasAcceptedAll } from "./policies";

/** Why this member can't use the service right now; null if they can. */
export async function accessRefusal(sql: Sql, memberId: string, distribution: string): Promise<Refusal | null> {
  const account = await sql.row<{ account_status: string }>("select account_status from profiles where id = $1", [
    memberId,
  ]);
  if (account?.account_status === "suspended") {
    return new Refusal(403, "This account is suspended.", "ACCOUNT_SUSPENDED");
  }
  // A member without a profiles row gets the same refusal as one who still has a policy to accept.
  if (!account || !(await hasAcceptedAll(sql, memberId, distribution))) {
    return new Refusal(403, "Accept the current policies to continue.", "LEGAL_ACCEPTANCE_REQUIRED");
  }
  return null;
}

export async function requireGoodStanding(sql: Sql, memberId: string, distribution: string): Promise<void> {
  const refusal = await accessRefusal(sql, memberId, distribution);
  if (refusal) throw refusal;
}
