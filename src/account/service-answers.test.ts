/*
 * Checks how answers and failures of the account service are turned into what the account pages
 * show or allow. The loaders of profiles and safety records run against `saying`, which resolves
 * every call to one fixed answer, so no network is needed. Links and refusals are checked by
 * passing values straight in.
 */
import { expect, it, test } from "vitest";
import { BackendError } from "../backend/transport/failure";
import { loadProfile, saveProfile } from "../service/account";
import { loadSafetyState } from "../service/safety";
import type { Service } from "../service/service";
import { linkedText } from "./linked-text";
import { wasRefused } from "./refused";
import { mayAppeal, safetySummary } from "./safety/state";

test.each([
  ["http://a.example and javascript:alert(1)", []],
  ["See HTTPS://a.example/b?c=1&d=2#e.", ["HTTPS://a.example/b?c=1&amp;d=2#e"]],
  ['(https://a.example), <b>"https://b.example"</b>!', ["https://a.example", "https://b.example"]],
])("only https addresses of a text can be followed: %s", (text, links) => {
  const markup = String(linkedText(text));
  // This compares the raw attribute text, which is why `&` is expected as `&amp;`.
  expect(Array.from(markup.matchAll(/href="([^"]*)"/g), ([, address]) => address)).toEqual(links);
  expect(markup).not.toContain("<b>");
});

// `TypeError` and `SyntaxError` are subclasses of `Error`, so `instanceof Error` alone can't
// separate these cases. The ticket page reports a refused reply at once, but after other failures
// it first looks whether the reply arrived.
test.each([
  [new BackendError({ error: "This ticket is closed." }, 409), true],
  [{ code: "42501", message: "Sign in to continue." }, true],
  [new Error("Sign in to continue."), true],
  [new BackendError({}, 502), false],
  [{ code: "", message: "TypeError: Failed to fetch" }, false],
  [new TypeError("Failed to fetch"), false],
  [new SyntaxError("Unexpected end of JSON input"), false],
])("%o: was it refused? %s", (failure, refused) => {
  expect(wasRefused(failure)).toBe(refused);
});

/** A service that answers every call with this. */
const saying = (answer: unknown): Service => ({ edge: async () => answer, rpc: async () => answer });

it("missing fields of a profile are empty, and an answer without a profile gives null", async () => {
  const answer = { profile: { display_name: "Mira", bio: null } };
  expect(await loadProfile(saying(answer))).toEqual({ name: "Mira", handle: "", bio: "", site: "", social: "" });
  expect(await saveProfile(saying({ ok: true }), { bio: "" })).toBeNull();
});

it("a safety record is shown only if it is complete", async () => {
  const answer = { ok: true, active_strikes: 1, strike_limit: 3, account_status: "active", strikes: [] };
  const state = await loadSafetyState(saying(answer));
  expect(state && safetySummary(state)).toBe("1 active strike · 3-strike limit · Account: active");
  // Each case spoils one field of an otherwise complete answer.
  for (const broken of [{ ok: "true" }, { strikes: {} }, { active_strikes: undefined }]) {
    expect(await loadSafetyState(saying({ ...answer, ...broken }))).toBeNull();
  }
});

test.each([
  ["active", undefined, true],
  ["active", "submitted", false],
  ["active", "under_review", false],
  ["active", "rejected", true],
  ["overturned", undefined, false],
])("a strike that is %s, with an appeal that is %s, can be appealed: %s", async (status, appeal, possible) => {
  // Without an appeal the field is `undefined`, not an object with an undefined status.
  const strikes = [{ id: "a", status, appeal: appeal && { status: appeal } }];
  const state = await loadSafetyState(saying({ ok: true, active_strikes: 1, strike_limit: 3, strikes }));
  // If the record failed to load, this would be `undefined`, so a null state can't pass for "can't
  // be appealed".
  expect(state?.strikes.map(mayAppeal)).toEqual([possible]);
});
