/*
 * Issues and redeems the one-time codes that carry a sign-in back to the browser through a
 * redirect. `readChallenge` takes the challenge from the request that starts the sign-in,
 * `issueCode` stores it with a new code, and `exchangeCode` opens a session once the caller
 * presents the matching verifier.
 */
import { createHash, randomBytes } from "node:crypto";
import type { Call } from "../call";
import type { Sql } from "../database/database";
import { type Fields, text } from "../input";
import { Refusal } from "../refusal";
import type { Member } from "./members";
import { openSession } from "./sessions";

/**
 * Ten minutes, counted from the moment the code was stored.
 */
const GOOD_FOR_MS = 10 * 60 * 1000;

/** Made from a secret that only the browser that started the sign-in has. Only that browser can exchange the code. */
export interface Challenge {
  value: string;
  method: string;
}

/**
 * Returns null without a challenge, and the callers decide what that means: a mail is sent anyway,
 * a provider sign-in is refused. The method is lowercased because `exchangeCode` compares it with
 * `s256`.
 */
export function readChallenge(fields: Fields): Challenge | null {
  const value = text(fields.code_challenge);
  return value ? { value, method: text(fields.code_challenge_method).toLowerCase() } : null;
}

export async function issueCode(sql: Sql, memberId: string, challenge: Challenge): Promise<string> {
  const code = randomBytes(24).toString("base64url");
  await sql.rows("insert into auth.codes (code, user_id, challenge, challenge_method) values ($1, $2, $3, $4)", [
    code,
    memberId,
    challenge.value,
    challenge.method,
  ]);
  return code;
}

export async function exchangeCode(call: Call) {
  const { sql, body, now } = call;
  // Both tables have `created_at`. The code's own comes last and wins in the row object, so the
  // age below is that of the code. `openSession` uses only the id and reads the member again.
  const issued = await sql.row<{ challenge: string; challenge_method: string; created_at: Date } & Member>(
    `select u.*, c.challenge, c.challenge_method, c.created_at
       from auth.codes c join auth.users u on u.id = c.user_id where c.code = $1`,
    [text(body.auth_code)],
  );
  if (!issued) throw new Refusal(404, "invalid flow state, no valid flow state found", "flow_state_not_found");
  if (now.getTime() - issued.created_at.getTime() > GOOD_FOR_MS) {
    throw new Refusal(403, "invalid flow state, flow state has expired", "flow_state_expired");
  }
  const verifier = text(body.code_verifier);
  // For `s256` the challenge is the hash of the verifier; with other methods the two must be equal
  // as they stand.
  const answered =
    issued.challenge_method === "s256" ? createHash("sha256").update(verifier).digest("base64url") : verifier;
  if (answered !== issued.challenge) {
    throw new Refusal(400, "code challenge does not match previously saved code verifier", "bad_code_verifier");
  }
  // Deleted after the checks, so the code opens one session, and a wrong verifier does not use it
  // up.
  await sql.rows("delete from auth.codes where code = $1", [text(body.auth_code)]);
  return openSession(call, issued);
}
