/*
 * Creates the links for confirming an address or recovering a password, and handles a visit to
 * them. `sendMail` stores a random token together with the challenge of the browser that asked,
 * and `followMailedLink` finds the mail by that token, marks it as used, confirms the member and
 * returns the address to go to next. The stored challenge then passes into a sign-in code, which
 * `exchangeCode` redeems.
 */
import { randomBytes } from "node:crypto";
import type { Call } from "../call";
import { type Challenge, issueCode } from "./codes";
import type { Member } from "./members";
import { returnLink, withQuery } from "./return-links";

/**
 * One day, counted from the moment the mail was stored.
 */
const GOOD_FOR_MS = 24 * 60 * 60 * 1000;

type Kind = "signup" | "recovery";

interface Mail {
  user_id: string;
  kind: Kind;
  challenge: string | null;
  challenge_method: string | null;
  used_at: Date | null;
  created_at: Date;
}

const SUBJECTS: Record<Kind, string> = {
  signup: "Confirm your email address",
  recovery: "Choose a new password",
};

/** Sends nothing: the mail is stored, and its link is shown in the terminal. */
export async function sendMail(call: Call, member: Member, kind: Kind, challenge: Challenge | null): Promise<void> {
  const token = randomBytes(24).toString("base64url");
  const link = withQuery(new URL("/auth/v1/verify", call.origin), {
    token,
    type: kind,
    redirect_to: returnLink(call.query.get("redirect_to"), call.origin).href,
  });
  await call.sql.rows(
    `insert into auth.mails (token, user_id, kind, email, link, challenge, challenge_method)
     values ($1, $2, $3, $4, $5, $6, $7)`,
    [token, member.id, kind, member.email, link, challenge?.value ?? null, challenge?.method ?? null],
  );
  if (call.settings.mailsInTerminal) console.log(`\nEmail to ${member.email}: ${SUBJECTS[kind]}\n  ${link}\n`);
}

/** Follows a mailed link. Returns the next address, with the sign-in code or the reason why there is none. */
export async function followMailedLink(call: Call): Promise<string> {
  const { sql, query, now, origin } = call;
  // `sendMail` has already restricted this address, but it comes back in a query that anybody can
  // edit, so it is checked again.
  const target = returnLink(query.get("redirect_to"), origin);
  const token = query.get("token") ?? "";
  const mail = await sql.row<Mail>("select * from auth.mails where token = $1", [token]);
  // Unknown, used and expired links end alike. The reason travels in the address instead of a
  // `Refusal`, because a person's browser is following the link and needs a page to land on.
  if (!mail || mail.used_at || now.getTime() - mail.created_at.getTime() > GOOD_FOR_MS) {
    return withQuery(target, {
      error: "access_denied",
      error_code: "otp_expired",
      error_description: "Email link is invalid or has expired",
    });
  }
  await sql.rows("update auth.mails set used_at = call_time() where token = $1", [token]);
  // Either kind of link shows that the member reads this mailbox, so a recovery link confirms the
  // address too. `coalesce` keeps the time of the first confirmation.
  await sql.rows("update auth.users set confirmed_at = coalesce(confirmed_at, call_time()) where id = $1", [
    mail.user_id,
  ]);
  // Without a challenge no browser could redeem a code, so the member returns confirmed but not
  // signed in.
  if (!mail.challenge) return target.href;
  const challenge = { value: mail.challenge, method: mail.challenge_method ?? "" };
  return withQuery(target, { code: await issueCode(sql, mail.user_id, challenge) });
}
