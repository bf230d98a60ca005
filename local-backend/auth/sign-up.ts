/*
 * Registers a member by email address and password. The settings decide the ending: either a
 * session opens at once, or a confirmation mail goes out and the caller gets the member record
 * without any tokens. A new member is also registered with the account module and, if the settings
 * ask for it, welcomed by the sample members.
 */
import { registerMember } from "../account/registration";
import type { Call } from "../call";
import { record, text } from "../input";
import { Refusal } from "../refusal";
import { welcomeMember } from "../sample-members/welcome";
import { readChallenge } from "./codes";
import { sendMail } from "./mails";
import { type Member, memberByEmail, publicMember } from "./members";
import { hashPassword } from "./passwords";
import { openSession } from "./sessions";

export async function signUp(call: Call) {
  const { sql, body, settings } = call;
  const email = text(body.email).trim().toLowerCase();
  // Checks only the shape: one `@` with something on both sides and no spaces. `a@b` passes.
  if (!/^[^\s@]+@[^\s@]+$/.test(email)) {
    throw new Refusal(400, "Unable to validate email address: invalid format", "validation_failed");
  }
  const known = await memberByEmail(sql, email);
  // While confirmation is required, somebody who has not confirmed yet may sign up again to get
  // another mail. Their stored row is used as it is, so the password and data of the repeated
  // request are not taken over.
  if (known && (known.confirmed_at || !settings.confirmationRequired)) {
    throw new Refusal(422, "User already registered", "user_already_exists");
  }
  const member = known ?? (await createMember(call, email));
  if (!settings.confirmationRequired) return openSession(call, member);
  await sendMail(call, member, "signup", readChallenge(body));
  return publicMember(member);
}

async function createMember({ sql, body, settings, now }: Call, email: string): Promise<Member> {
  const metadata = record(body.data);
  // The values are worked out before the insert runs, so a password that is too short is refused
  // before a row exists. The later steps need the id that the insert returns.
  const member = await sql.row<Member>(
    `insert into auth.users (email, password_hash, metadata, confirmed_at) values ($1, $2, $3, $4) returning *`,
    [email, await hashPassword(text(body.password)), metadata, settings.confirmationRequired ? null : now],
  );
  if (!member) throw new Error("The new member was not stored.");
  await registerMember(sql, member.id, metadata, now);
  if (settings.sampleMembers) await welcomeMember(sql, member.id);
  return member;
}
