import type { IncomingMessage } from "node:http";
import type { Sql } from "../database/database";
import { type Fields, text } from "../input";
import type { Refusal } from "../refusal";
import type { Member } from "./members";

/** Who has sent a request. */
export interface Visit {
  member: Member | null;
  sessionId: string | null;
  /** When the access token expires, in milliseconds since 1970. */
  expiresAt: number | null;
  /** Why the access token did not name a member, if one was sent. */
  tokenProblem: Refusal | null;
}

/**
 * The names by which tests can refer to a caller. Somebody who is just signing in has no session yet, but their request
 * names them. Visitors are recognised by a header that the test's browser sends.
 */
export async function callerNames(sql: Sql, { member }: Visit, body: Fields, request: IncomingMessage) {
  const refreshing = text(body.refresh_token);
  const owner = refreshing
    ? await sql.row<Member>(
        "select u.* from auth.users u join auth.sessions s on s.user_id = u.id where $1 in (refresh_token, previous_token)",
        [refreshing],
      )
    : undefined;
  const names = [
    member?.id,
    member?.email,
    owner?.id,
    owner?.email,
    text(body.email),
    request.headers["x-local-client"],
  ];
  return names.filter((name) => typeof name === "string" && name !== "").map((name) => String(name).toLowerCase());
}
