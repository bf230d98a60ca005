import type { Sql } from "../database/database";

export const HANDLE_TAKEN = "This handle is already taken.";

/** Why a member can't change to this handle; null if they can. */
export async function handleProblem(sql: Sql, handle: string, memberId: string): Promise<string | null> {
  if (!/^[a-z0-9_]{3,24}$/.test(handle)) return "Handles use 3–24 letters, numbers or underscores.";
  return (await isTaken(sql, handle, memberId)) ? HANDLE_TAKEN : null;
}

/** Whether another member has this handle; capitals make no difference. */
export async function isTaken(sql: Sql, handle: string, memberId: string): Promise<boolean> {
  const holder = await sql.row(
    "select 1 from zeduzururizi_profiles where lower(handle) = lower($1) and user_id <> $2",
    [handle, memberId],
  );
  return holder !== undefined;
}
