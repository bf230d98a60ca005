/*
 * Routes requests under `/auth/v1/` to the work of signing in, signing out and changing a member.
 * `name` turns the method and path into a name, and `work` looks the part after `auth/` up in the
 * table, whose entries wrap their results as JSON or as a redirect. Work that cannot be done
 * throws a `Refusal`, and `failure` shapes the body for it. Password sign-in, member changes,
 * recovery mails and signing out are handled here, while the other entries hand the call to
 * neighbouring modules.
 */
import type { Answer, Area, Call } from "../call";
import { isRecord, text } from "../input";
import { Refusal } from "../refusal";
import { exchangeCode, readChallenge } from "./codes";
import { followMailedLink, sendMail } from "./mails";
import { type Member, memberByEmail, publicMember } from "./members";
import { hashPassword, passwordMatches } from "./passwords";
import { signInWithProvider } from "./providers";
import { openSession, refreshSession } from "./sessions";
import { signUp } from "./sign-up";

/** The work for each request, by its name. A request for a token is named after its grant type. */
const work: Record<string, (call: Call) => Promise<Answer>> = {
  // The providers are spread last, so an `email` entry in the settings would replace the `true`
  // here.
  settings: async ({ settings }) => ok({ external: { email: true, ...settings.providers }, disable_signup: false }),
  signup: async (call) => ok(await signUp(call)),
  password: async (call) => ok(await signInWithPassword(call)),
  refresh_token: async (call) => ok(await refreshSession(call, text(call.body.refresh_token))),
  pkce: async (call) => ok(await exchangeCode(call)),
  user: async (call) => ok(publicMember(signedInMember(call))),
  "user/update": async (call) => ok(publicMember(await changeMember(call))),
  recover: async (call) => ok(await sendRecoveryMail(call)),
  verify: async (call) => redirect(await followMailedLink(call)),
  authorize: async (call) => redirect(await signInWithProvider(call)),
  logout: async (call) => {
    await signOut(call);
    return { status: 204 };
  },
};

export const authArea: Area = {
  prefix: "/auth/v1/",
  // `POST token?grant_type=password` becomes `auth/password`, `GET user` becomes `auth/user` and
  // `PUT user` becomes `auth/user/update`. A token request without a grant type becomes
  // `auth/null`, which has no entry and ends in the 404 below.
  name({ method, path, query }) {
    if (path === "token") return `auth/${query.get("grant_type")}`;
    return method === "PUT" ? `auth/${path}/update` : `auth/${path}`;
  },
  async work(call) {
    const name = authArea.name(call).slice("auth/".length);
    // The name comes from the request. Without the own-property check, a path such as
    // `constructor` would find a function that every object inherits.
    const answer = Object.hasOwn(work, name) ? work[name] : undefined;
    if (!answer) throw new Refusal(404, "This sign-in operation does not exist.", "validation_failed");
    return answer(call);
  },
  failure: ({ status, message, code }) => ({ code: status, error_code: code, msg: message }),
};

async function signInWithPassword(call: Call) {
  const member = await memberByEmail(call.sql, text(call.body.email));
  // An unknown address, a wrong password and a member without a password hash all get the same
  // refusal.
  if (!member || !(await passwordMatches(text(call.body.password), member.password_hash))) {
    throw new Refusal(400, "Invalid login credentials", "invalid_credentials");
  }
  // Comes after the password check, so only a caller who knows the password learns that this
  // address is still unconfirmed.
  if (!member.confirmed_at) throw new Refusal(400, "Email not confirmed", "email_not_confirmed");
  return openSession(call, member);
}

async function changeMember(call: Call): Promise<Member> {
  const { sql, body } = call;
  const member = signedInMember(call);
  const password = text(body.password);
  // An empty password means that it stays as it is, so a request can change the metadata alone.
  if (password && (await passwordMatches(password, member.password_hash))) {
    throw new Refusal(422, "New password should be different from the old password.", "same_password");
  }
  // Merges the top level only: `{a: 1, b: 2}` changed with `{b: 3}` gives `{a: 1, b: 3}`. Leaving
  // a key out does not remove it, and a nested object is replaced whole.
  const metadata = isRecord(body.data) ? { ...member.metadata, ...body.data } : member.metadata;
  const changed = await sql.row<Member>(
    "update auth.users set password_hash = $2, metadata = $3, updated_at = call_time() where id = $1 returning *",
    [member.id, password ? await hashPassword(password) : member.password_hash, metadata],
  );
  return changed ?? member;
}

/** Gives the same answer for known and unknown addresses, so that nobody can find out who is a member. */
async function sendRecoveryMail(call: Call) {
  const member = await memberByEmail(call.sql, text(call.body.email));
  if (member) await sendMail(call, member, "recovery", readChallenge(call.body));
  return {};
}

async function signOut(call: Call): Promise<void> {
  const member = signedInMember(call);
  // Only `local` keeps the member's other sessions; a missing or different scope ends them all.
  // Access tokens stop working with their session, because `visitByToken` looks the session up.
  if (call.query.get("scope") === "local") {
    await call.sql.rows("delete from auth.sessions where id = $1", [call.sessionId]);
  } else {
    await call.sql.rows("delete from auth.sessions where user_id = $1", [member.id]);
  }
}

function signedInMember({ member, tokenProblem }: Call): Member {
  // A problem with the token that was sent takes precedence, so the caller learns that a session
  // ended or expired instead of being told that a token is missing.
  if (!member) throw tokenProblem ?? new Refusal(401, "This endpoint requires a Bearer token", "no_authorization");
  return member;
}

function ok(body: unknown): Answer {
  return { status: 200, body };
}

function redirect(address: string): Answer {
  return { status: 302, headers: { Location: address } };
}
