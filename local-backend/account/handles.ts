import type { Sql } from "../database/database";

/** Whether another member has this handle; capitals make no difference. */
export async function isTaken(sql: Sql, handle: string, memberId: string): Promise<boolean> {
  const holder = await sql.row(
    "select 1 from zeduzururizi_profiles where lower(handle) = lower($1) and user_id <> $2",
    [handle, memberId],
  );
  return holder !== undefined;
}
