/*
 * Creates the rows that make up a member, from a sign-up form or after a sign-in with a provider.
 * For a form, the checks all come before the first insert, so a refusal leaves nothing behind. The
 * provider path stores both profile rows with defaults and records no acceptance itself.
 */
import { randomBytes } from "node:crypto";
import type { Sql } from "../database/database";
import { type Fields, text } from "../input";
import { Refusal } from "../refusal";
import { HANDLE_TAKEN, isTaken } from "./handles";
import { acceptPolicies, policiesInForce } from "./policies";

/** Stores a new member's account, public profile and accepted policies. */
export async function registerMember(sql: Sql, memberId: string, form: Fields, now: Date): Promise<void> {
  if (!isAdult(text(form.birth_date), now)) throw new Refusal(400, "REROZORA requires an adult account.");
  const handle = text(form.handle).toLowerCase();
  if (!/^[a-z0-9_]{3,30}$/.test(handle)) {
    throw new Refusal(400, "Choose a public handle of 3 to 30 letters, numbers or underscores.");
  }
  if (await isTaken(sql, handle, memberId)) throw new Refusal(409, HANDLE_TAKEN);

  // The same list is compared with the form and then accepted, so what is recorded is what was
  // checked.
  const policies = await policiesInForce(sql, "DIRECT");
  // For "terms" this compares terms_version and terms_sha256 from the form with an active policy.
  // Both must match, or the member would be accepting a text other than the one the page had
  // loaded.
  const hasSeen = (type: "terms" | "privacy") =>
    policies.some(
      (policy) =>
        policy.acceptance_type === type &&
        policy.version === form[`${type}_version`] &&
        policy.content_sha256 === form[`${type}_sha256`],
    );
  if (!hasSeen("terms") || !hasSeen("privacy")) {
    throw new Refusal(409, "The policies have changed. Reload this page and review the current ones.");
  }

  await sql.rows(
    "insert into profiles (id, age_band, country_code, birth_date, marketing_consent) values ($1, 'adult', $2, $3, $4)",
    [memberId, text(form.country_code), text(form.birth_date), form.marketing_consent === true],
  );
  await sql.rows("insert into zeduzururizi_profiles (user_id, handle, display_name) values ($1, $2, $3)", [
    memberId,
    handle,
    text(form.display_name).trim() || handle,
  ]);
  await acceptPolicies(sql, memberId, policies);
}

/** A member who came through a provider has no account until the policies are accepted. */
export async function completeProviderAccount(sql: Sql, memberId: string): Promise<void> {
  // May be repeated: rows that exist already stay as they are.
  await sql.rows("insert into profiles (id, age_band) values ($1, 'adult') on conflict do nothing", [memberId]);
  // Five random bytes give ten hex digits, so the handle has 17 characters and fits the rules for
  // handles.
  await sql.rows(
    "insert into zeduzururizi_profiles (user_id, handle, display_name) values ($1, $2, 'Storyteller') on conflict do nothing",
    [memberId, `member_${randomBytes(5).toString("hex")}`],
  );
}

/** Whether the member is eighteen in any time zone. The page has already checked by their own calendar. */
function isAdult(birthDate: string, now: Date): boolean {
  const day = /^(\d{4})(-\d\d-\d\d)$/.exec(birthDate);
  // The pattern alone would let through a month such as 13.
  if (!day || Number.isNaN(Date.parse(birthDate))) return false;
  // No time zone is further ahead than UTC+14. At noon UTC on 1 March the latest date anywhere is
  // already 2 March.
  const latestToday = new Date(now.getTime() + 14 * 60 * 60 * 1000).toISOString().slice(0, 10);
  // Dates of this form sort correctly as text. Someone born on 2008-02-29 gets "2026-02-29", which
  // is after 2026-02-28 but before 2026-03-01, and so counts as adult from 1 March.
  return `${Number(day[1]) + 18}${day[2]}` <= latestToday;
}
