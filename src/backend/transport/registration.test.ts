/*
 * Covers the way into an account: the checks on the sign-up form, the policy versions sent with
 * it, and the return from a mailed link or a provider. The cases share one set of policy rows, one
 * valid form and one fixed day, and each changes only what it is about. The same rows also show
 * how `readLegalDocuments` treats an address that isn't https.
 */
import { describe, expect, it } from "vitest";
import { codeOfAppLink } from "./app-callback";
import { acceptanceArguments, readLegalDocuments, signUpMetadata, signUpProblem } from "./registration";
import { readReturn } from "./return-code";

/**
 * The order matters, since tests below cut this list by position: "terms" is first and
 * "distribution_terms" last.
 */
const types = ["terms", "privacy", "aup", "safety_acknowledgement", "distribution_terms"];
const documents = readLegalDocuments(
  types.map((type) => ({
    acceptance_type: type,
    document_key: type,
    version: `${type}-1`,
    content_sha256: `${type}-hash`,
    public_url: type === "terms" ? "javascript:alert(1)" : `https://policies.example/${type}`,
  })),
);
const form = {
  email: "a@example.org",
  password: "a long password",
  name: "Zoë",
  handle: "zoe_1",
  country: "PT",
  birth_date: "2009-06-15",
  accepted: true,
};
/**
 * 15 June 2027, as months count from 0. At 8 o'clock it is earlier than the noon that `ageOn`
 * gives a birth date, so the first case also shows that the hour doesn't count.
 */
const today = new Date(2027, 5, 15, 8);

describe("signing up", () => {
  const adultsOnly = "REROZORA requires an adult account.";
  const handleRule = "Choose a public handle of 3 to 30 letters, numbers or underscores.";
  // From 2009-06-15 to this day is 2027 - 2009 = 18 years. Born a day later, the birthday is still
  // ahead (515 < 516), which leaves 17. An empty date gives `NaN`, which fails both age limits.
  it.each<[string, Partial<typeof form>, string | null]>([
    ["on the 18th birthday", {}, null],
    ["a day before it", { birth_date: "2009-06-16" }, adultsOnly],
    ["at 126", { birth_date: "1901-06-15" }, null],
    ["at 127", { birth_date: "1900-06-15" }, adultsOnly],
    ["without a birth date", { birth_date: "" }, adultsOnly],
    ["without accepting", { accepted: false }, "Review and accept the required policies."],
    ["with a short handle", { handle: "ab" }, handleRule],
    ["with a long one", { handle: "a".repeat(31) }, handleRule],
    ["with capitals", { handle: "Night" }, handleRule],
  ])("%s", (_, changes, problem) => {
    expect(signUpProblem({ ...form, ...changes }, documents, today)).toBe(problem);
  });

  it("needs to know which policies are in force", () => {
    // Without its first row the list lacks "terms", and that is reported before anything in the
    // form is looked at.
    expect(signUpProblem(form, documents.slice(1), today)).toBe("Current registration policies could not be verified.");
  });

  it("sends the versions of the policies that the member saw, and marketing consent only after a yes", () => {
    expect(signUpMetadata(form, documents, "2026-01")).toMatchObject({
      display_name: "Zoë",
      terms_version: "terms-1",
      privacy_sha256: "privacy-hash",
      compliance_policy_version: "2026-01",
      marketing_consent: false,
    });
  });
});

it("accepting policies sends the version of each text, or an empty one if the text is missing", () => {
  // The first four rows leave out "distribution_terms".
  expect(acceptanceArguments(documents.slice(0, 4), "DIRECT")).toMatchObject({
    p_distribution: "DIRECT",
    p_safety_version: "safety_acknowledgement-1",
    p_distribution_terms_version: "",
    p_distribution_terms_sha256: "",
  });
});

it("a policy's address is used only if it begins with https", () => {
  expect(documents.map(({ public_url }) => public_url).slice(0, 2)).toEqual(["", "https://policies.example/privacy"]);
});

// `auth_callback` belongs to the page's own address and stays, as does the route "#/auth/login".
// The hash in the last case holds fields, so it is dropped whole. That return has no code but
// still counts as one.
it.each([
  ["https://a.example/index.html?auth_callback=1&code=abc", "abc", "https://a.example/index.html?auth_callback=1"],
  ["https://a.example/auth.html?code=abc#/auth/login", "abc", "https://a.example/auth.html#/auth/login"],
  [
    "https://a.example/index.html?auth_callback=1&error=access_denied&error_code=otp_expired#error=access_denied&sb=",
    null,
    "https://a.example/index.html?auth_callback=1",
  ],
])("everything that a sign-in has added is removed from the address %s", (address, code, clean) => {
  expect(readReturn(address)).toEqual({ code, address: clean });
  // Cleaning leaves nothing to find, so reloading the cleaned address is an ordinary visit.
  expect(readReturn(clean)).toBeNull();
});

it("the installed app takes a code only from its own link", () => {
  expect(codeOfAppLink("zeduzururizi://auth/callback?code=abc")).toBe("abc");
  // Right scheme but wrong host; the next line has the right host but the wrong scheme.
  expect(() => codeOfAppLink("zeduzururizi://profile/callback?code=abc")).toThrow("Invalid sign-in callback.");
  expect(() => codeOfAppLink("https://auth/callback?code=abc")).toThrow("Invalid sign-in callback.");
  expect(() => codeOfAppLink("zeduzururizi://auth/callback?error=x")).toThrow("Sign-in was cancelled");
});
