/*
 * Opens, renews and checks sessions. A session is a row holding a refresh token; `sessionAnswer`
 * pairs it with a signed access token that names the session and expires by itself. `visitByToken`
 * goes the other way, from an access token to its member, and `unlessExpired` applies the expiry
 * as a separate step. Since the row is looked up on each check, deleting it ends the access tokens
 * that name it.
 */
import { randomBytes } from "node:crypto";
import type { Call } from "../call";
import type { Sql } from "../database/database";
import { Refusal } from "../refusal";
import type { Visit } from "./callers";
import { type Member, publicMember } from "./members";
import { readToken, signToken } from "./tokens";

interface Session {
  id: string;
  user_id: string;
  refresh_token: string;
  /**
   * Null until the first refresh.
   */
  previous_token: string | null;
}

type SessionContext = Pick<Call, "sql" | "now" | "settings">;

export async function openSession(call: SessionContext, member: Member) {
  const session = await call.sql.row<Session>(
    "insert into auth.sessions (user_id, refresh_token) values ($1, $2) returning *",
    [member.id, newToken()],
  );
  // Returns the updated row, so the answer shows this sign-in's time and not the one in the
  // `member` passed in.
  const signedIn = await call.sql.row<Member>(
    "update auth.users set last_sign_in_at = call_time() where id = $1 returning *",
    [member.id],
  );
  if (!session || !signedIn) throw new Refusal(403, "User from sub claim in JWT does not exist", "user_not_found");
  return sessionAnswer(call, session, signedIn);
}

/**
 * Replaces the refresh token. Tabs that share a session may refresh it at the same time, and answers can get lost. So
 * the previous token still returns the current one. Older tokens are refused.
 */
export async function refreshSession(call: SessionContext, token: string) {
  const { sql } = call;
  const current = await sql.row<Session>(
    "select * from auth.sessions where refresh_token = $1 or previous_token = $1",
    [token],
  );
  if (!current) throw new Refusal(400, "Invalid Refresh Token: Refresh Token Not Found", "refresh_token_not_found");
  const member = await sql.row<Member>("select * from auth.users where id = $1", [current.user_id]);
  if (!member) throw new Refusal(403, "User from sub claim in JWT does not exist", "user_not_found");
  // The token is the previous one, so nothing is replaced. Say A was refreshed to B: sending A
  // again returns B. Once B is refreshed to C, B returns C and A is no longer found. Replacing the
  // token here as well would make tabs that refresh together push out each other's tokens.
  if (current.refresh_token !== token) return sessionAnswer(call, current, member);

  const next = newToken();
  // The right-hand sides of an SQL update read the old row, so `previous_token` receives the token
  // being replaced, not `next`.
  await sql.rows("update auth.sessions set previous_token = refresh_token, refresh_token = $2 where id = $1", [
    current.id,
    next,
  ]);
  return sessionAnswer(call, { ...current, refresh_token: next }, member);
}

/** Who an access token belongs to. A valid signature isn't enough, since the session may have ended. */
export async function visitByToken(sql: Sql, token: string | null): Promise<Visit> {
  if (!token) return visitor;
  const claims = readToken(token, await signingSecret(sql));
  if (!claims) return { ...visitor, tokenProblem: new Refusal(401, "Sign in to continue.", "bad_jwt") };
  // Both ids must match, so a token counts only while its session exists and belongs to the member
  // it names.
  const member = await sql.row<Member>(
    "select u.* from auth.sessions s join auth.users u on u.id = s.user_id where s.id = $1 and u.id = $2",
    [claims.session_id, claims.sub],
  );
  if (!member) {
    const tokenProblem = new Refusal(401, "Your session has ended. Sign in again.", "session_not_found");
    return { ...visitor, tokenProblem };
  }
  // The claim is in seconds, while `expiresAt` is in milliseconds.
  return { member, sessionId: claims.session_id, expiresAt: claims.exp * 1000, tokenProblem: null };
}

/**
 * Visits without a token have no expiry and pass unchanged, as do those that already carry a token
 * problem. At the exact moment of expiry the token no longer counts, and the visit loses its
 * member and session.
 */
export function unlessExpired(visit: Visit, now: Date): Visit {
  if (visit.expiresAt === null || visit.expiresAt > now.getTime()) return visit;
  return { ...visitor, tokenProblem: new Refusal(401, "Your session has expired. Sign in again.", "bad_jwt") };
}

const visitor: Visit = { member: null, sessionId: null, expiresAt: null, tokenProblem: null };

async function sessionAnswer({ sql, now, settings }: SessionContext, session: Session, member: Member) {
  // Whole seconds, rounded down: at 10,900 ms with sessions of 3,600 seconds this gives 10 + 3,600
  // = 3,610.
  const expiresAt = Math.floor(now.getTime() / 1000) + settings.sessionSeconds;
  const claims = {
    sub: member.id,
    aud: "authenticated",
    role: "authenticated",
    email: member.email,
    session_id: session.id,
    iat: Math.floor(now.getTime() / 1000),
    exp: expiresAt,
  };
  return {
    access_token: signToken(claims, await signingSecret(sql)),
    token_type: "bearer",
    expires_in: settings.sessionSeconds,
    expires_at: expiresAt,
    refresh_token: session.refresh_token,
    user: publicMember(member),
  };
}

async function signingSecret(sql: Sql): Promise<string> {
  const secret = await sql.row<{ value: string }>("select value from auth.secrets where name = 'signing'");
  return secret?.value ?? "";
}

function newToken(): string {
  return randomBytes(32).toString("base64url");
}
