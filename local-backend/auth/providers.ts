/*
 * Signs a member in through a provider without leaving this server: it checks that the provider is
 * switched on, finds or creates its member and returns the link back with a code. The browser then
 * redeems that code through `exchangeCode`, like one from a mailed link.
 */
import type { Call } from "../call";
import { Refusal } from "../refusal";
import { issueCode, readChallenge } from "./codes";
import { type Member, memberByEmail } from "./members";
import { returnLink, withQuery } from "./return-links";

/** Replaces a provider's sign-in page. The member returns at once, as if they had agreed there. */
export async function signInWithProvider({ sql, query, settings, origin }: Call): Promise<string> {
  const provider = query.get("provider") ?? "";
  const isOn = Object.entries(settings.providers).some(([name, on]) => on && name === provider);
  if (!isOn) throw new Refusal(400, "Unsupported provider: provider is not enabled", "validation_failed");
  const challenge = readChallenge(Object.fromEntries(query));
  // The code is the only result of this sign-in and cannot be issued without a challenge.
  if (!challenge) throw new Refusal(400, "A code challenge is required.", "validation_failed");

  const email = settings.providerEmail ?? `${provider}-member@example.com`;
  // An existing member with this address is used whichever way they joined. A new one starts out
  // confirmed and without a password, and is stored in lowercase so that `memberByEmail` finds it
  // next time.
  const member =
    (await memberByEmail(sql, email)) ??
    (await sql.row<Member>(
      "insert into auth.users (email, provider, confirmed_at) values ($1, $2, call_time()) returning *",
      [email.toLowerCase(), provider],
    ));
  if (!member) throw new Error("The provider's member was not stored.");
  return withQuery(returnLink(query.get("redirect_to"), origin), { code: await issueCode(sql, member.id, challenge) });
}
