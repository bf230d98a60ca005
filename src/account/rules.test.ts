/*
 * Checks the account pages' small rules by their results: suggested and typed handles, the latest
 * allowed birthday, the text for a failed sign-in, and the routes of the account page. The
 * functions are called directly with plain values, without a page or a service. Most cases are
 * tables in which a row gives the input and the expected result.
 */
import { expect, it } from "vitest";
import { leadsHome, routeOf } from "./account-sign-in/routes";
import { signInProblem } from "./failure-text";
import { handleAsSent, mayKeepOrTakeHandle, suggestedHandle } from "./handle";
import { latestBirthday } from "./sign-in-page/sign-up-fields";

it("suggests a handle that the service accepts, whatever the name", () => {
  // The name loses its accent, its space and its capitals, and the number adds its last four
  // digits: 10,042 gives 0042.
  expect(suggestedHandle("Zoë Ann", 10_042)).toBe("zoeann_0042");
  // No character of this name can be used, so the handle consists of the ending alone.
  expect(suggestedHandle("星野", 7)).toBe("_0007");
  expect(suggestedHandle("A".repeat(40), 4_294_967_295)).toMatch(/^a{22}_7295$/);
  // Unlike the profile form, which keeps "Night_Owl" as typed, this also puts the handle in lower
  // case.
  expect(handleAsSent(" @Night_Owl ")).toBe("night_owl");
});

it("a long handle from sign-up doesn't keep a member from saving their profile", () => {
  const long = "a_handle_longer_than_24_signs";
  // The first argument is the wanted handle, the second the current one. The 29 characters pass
  // only when nothing changes.
  expect([mayKeepOrTakeHandle(long, long), mayKeepOrTakeHandle(long, "other"), mayKeepOrTakeHandle("ab", "")]).toEqual([
    true,
    false,
    false,
  ]);
});

// Months count from 0, so the first date is 5 January 2027. In the second row, 18 years back would
// be 29 February 2010, which doesn't exist. The result must be the 28th: somebody born on 1 March
// is still 17 that day.
it.each([
  [new Date(2027, 0, 5), "2009-01-05"],
  [new Date(2028, 1, 29), "2010-02-28"],
])("the youngest who may sign up on %s was born on %s", (today, birthday) => {
  expect(latestBirthday(today)).toBe(birthday);
});

// Similar failures must be told apart. The same error name means no connection with status 0 but a
// broken service with 502, and a TypeError counts as a lost connection only if its message says
// so.
it.each([
  [{ code: "invalid_credentials", message: "x" }, "Incorrect email or password."],
  [{ message: "Invalid Login Credentials" }, "Incorrect email or password."],
  [{ code: "email_not_confirmed" }, "This email address has not been confirmed yet."],
  [{ message: "User already registered" }, "An account already exists for this email."],
  [{ code: "over_email_send_rate_limit", status: 429 }, "Too many attempts."],
  [{ status: 429 }, "Too many attempts."],
  [
    { code: "unexpected_failure", status: 500, message: "Database error saving new user" },
    "Your account could not be created. Try another public handle",
  ],
  [{ code: "unexpected_failure", status: 500 }, "The account service is temporarily unavailable."],
  [{ status: 502, name: "AuthRetryableFetchError" }, "The account service is temporarily unavailable."],
  [{ name: "AuthUnknownError", message: "Unexpected token '<'" }, "The account service is temporarily unavailable."],
  [{ status: 0, name: "AuthRetryableFetchError" }, "No connection to the account service."],
  [new TypeError("Failed to fetch"), "No connection to the account service."],
  [{ message: "TypeError: Failed to fetch" }, "No connection to the account service."],
  [{ message: "AbortError: The service did not answer in time." }, "No connection to the account service."],
  [new TypeError("x is not a function"), "x is not a function"],
  [new Error("This handle is already taken."), "This handle is already taken."],
  [undefined, "The account service could not complete this request."],
])("the failure %j says what to do: %s", (failure, beginning) => {
  // The table holds only the beginning of each text. The second argument says that the device is
  // online.
  expect(signInProblem(failure, true).startsWith(beginning)).toBe(true);
});

it("says that the device is offline, rather than what the failure says", () => {
  expect(signInProblem(new Error("odd"), false)).toMatch(/^No connection/);
});

it.each([
  ["", "login", true],
  ["#/auth", "login", true],
  ["#/auth/register", "register", true],
  ["#/auth/password", "password", false],
  ["#/auth/legal", "legal", false],
])("the account page's hash %j shows %s, and sends a member home: %s", (hash, id, home) => {
  // The last value is for a visitor, who is never sent home. A member is, except from the password
  // and legal pages.
  expect([routeOf(hash).id, leadsHome(hash, true), leadsHome(hash, false)]).toEqual([id, home, false]);
});
