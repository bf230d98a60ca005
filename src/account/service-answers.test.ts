import { expect, it, test } from "vitest";
import { BackendError } from "../backend/transport/failure";
import { linkedText } from "./linked-text";
import { wasRefused } from "./refused";
import { mayAppeal, readSafetyState, standing } from "./safety/state";

test.each([
  ["http://a.example and javascript:alert(1)", []],
  ["See HTTPS://a.example/b?c=1&d=2#e.", ["HTTPS://a.example/b?c=1&amp;d=2#e"]],
  ['(https://a.example), <b>"https://b.example"</b>!', ["https://a.example", "https://b.example"]],
])("only https addresses of a text can be followed: %s", (text, links) => {
  const markup = String(linkedText(text));
  expect(Array.from(markup.matchAll(/href="([^"]*)"/g), ([, address]) => address)).toEqual(links);
  expect(markup).not.toContain("<b>");
});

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

it("a safety record is shown whole or not at all", () => {
  const answer = { ok: true, active_strikes: 1, strike_limit: 3, account_status: "active", strikes: [] };
  const state = readSafetyState(answer);
  expect(state && standing(state)).toBe("1 active strikes · 3-strike limit · Account: active");
  for (const broken of [{ ok: "true" }, { strikes: {} }, { active_strikes: undefined }]) {
    expect(readSafetyState({ ...answer, ...broken })).toBeNull();
  }
});

test.each([
  ["active", undefined, true],
  ["active", "submitted", false],
  ["active", "under_review", false],
  ["active", "rejected", true],
  ["overturned", undefined, false],
])("a strike that is %s, with an appeal that is %s, can be appealed: %s", (status, appeal, possible) => {
  const strikes = [{ id: "a", status, appeal: appeal && { status: appeal } }];
  const state = readSafetyState({ ok: true, active_strikes: 1, strike_limit: 3, strikes });
  expect(state?.strikes.map(mayAppeal)).toEqual([possible]);
});
