import type { Sql } from "../database/database";
import { text } from "../input";
import { Refusal } from "../refusal";

const STATUS: Record<string, number> = { "42501": 403, "23505": 409, "42P01": 404 };

/**
 * Does the work with the same rights that the caller has in the hosted service. Errors keep the database's code and
 * message.
 */
export async function asMember<Result>(sql: Sql, work: () => Promise<Result>): Promise<Result> {
  await sql.rows("set local role authenticated");
  try {
    return await work();
  } catch (problem) {
    const { code, message } = Object(problem) as { code?: unknown; message?: unknown };
    if (problem instanceof Refusal || !text(code)) throw problem;
    throw new Refusal(STATUS[text(code)] ?? 400, text(message), text(code));
  }
}
