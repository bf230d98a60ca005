/*
 * Tests the sign-in service of the local backend through the Supabase auth client, so the answers
 * have to be ones that this library understands. Each browser() has a store of its own, while the
 * backend is shared. Sign-up forms therefore get random handles and addresses, and settings and
 * mails are requested for one address or client name. Links from mails are followed by hand, and
 * the code they lead to is then exchanged in the browser under test.
 */
import { AuthClient } from "@supabase/auth-js";
import { describe, expect, test } from "vitest";
import { origin } from "./shared";
import { localBackendAt } from "./testing";

const backend = localBackendAt(origin);

/** A new browser: the client library with an empty store. */
function browser() {
  // Holds the session and, in the PKCE flow, the verifier without which a code can't be exchanged.
  // Two browsers never share either.
  const stored = new Map<string, string>();
  const storage = {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  };
  // No code is picked up from an address and no timer refreshes tokens, so that a test decides
  // when these steps happen.
  return new AuthClient({
    url: `${origin}/auth/v1`,
    headers: { apikey: "a-key", Authorization: "Bearer a-key" },
    storage,
    flowType: "pkce",
    detectSessionInUrl: false,
    autoRefreshToken: false,
  });
}

/**
 * Builds a form that is accepted as it stands. The changes are spread last, so a test can spoil a
 * single field.
 */
async function signUpForm(changes: Record<string, unknown> = {}) {
  const policies = await backend.rpc<Record<string, string>[]>(null, "get_active_registration_legal_v3", {
    p_distribution: "DIRECT",
  });
  // Relies on the policies arriving with the terms first and privacy second.
  const [terms, privacy] = policies;
  // The first eight characters of a UUID are hex digits, so this gives nine characters, such as
  // a1b2c3d4e. The address is built from it and is just as unlikely to repeat.
  const handle = `a${crypto.randomUUID().slice(0, 8)}`;
  const data = {
    handle,
    display_name: "Ana",
    birth_date: "1990-01-31",
    terms_version: terms?.version,
    terms_sha256: terms?.content_sha256,
    privacy_version: privacy?.version,
    privacy_sha256: privacy?.content_sha256,
    ...changes,
  };
  return { email: `${handle}@example.com`, password: "a long secret", options: { data } };
}

/** Follows a link from the service. Returns where it leads, and the code in that address. */
async function follow(link: string | undefined) {
  // With manual redirects the answer is the redirect itself, so its target can be read without
  // being requested. If there is no location, new URL throws and the test fails here.
  const { headers } = await fetch(String(link), { redirect: "manual" });
  const target = new URL(headers.get("location") ?? "");
  return { target, code: target.searchParams.get("code") ?? "" };
}

test("a new member has a session at once, and an account that may use the service", async () => {
  const auth = browser();
  const form = await signUpForm();
  const { data } = await auth.signUp(form);
  // getUser asks the service, which shows that the new token is accepted and not merely stored.
  expect((await auth.getUser()).data.user?.email).toBe(form.email);

  expect(await backend.edge(data, "zeduzururizi-core", "bootstrap_account")).toMatchObject({
    blocked: false,
    role: "Member",
    profile: { display_name: "Ana", handle: form.options.data.handle },
  });
});

test("sign-up is refused if something in the form is wrong", async () => {
  const { handle } = await backend.newMember();
  // Three days short of the eighteenth birthday. The age check goes by the most advanced time
  // zone, so a birthday tomorrow could already pass.
  const soon = new Date(Date.now() + 3 * 24 * 3600 * 1000);
  soon.setFullYear(soon.getFullYear() - 18);
  // The first handle belongs to the member just created and differs only in its capitals, which
  // must not make it a new one.
  const cases: [Record<string, unknown>, RegExp][] = [
    [{ handle: handle.toUpperCase() }, /handle is already taken/],
    [{ handle: "no spaces" }, /public handle/],
    [{ birth_date: soon.toISOString().slice(0, 10) }, /adult/],
    [{ birth_date: "" }, /adult/],
    [{ terms_version: "1999" }, /policies have changed/],
    [{ privacy_sha256: "0" }, /policies have changed/],
  ];
  for (const [changes, complaint] of cases) {
    const form = await signUpForm(changes);
    expect((await browser().signUp(form)).error?.message).toMatch(complaint);
    // Nothing was stored, so the same address can try again.
    const corrected = { ...(await signUpForm()), email: form.email };
    expect((await browser().signUp(corrected)).error).toBeNull();
  }
});

test("refusals have the codes for which the sign-in page has texts", async () => {
  const { email, password, session } = await backend.newMember();
  const auth = browser();
  const codeOf = async (answer: Promise<{ error: { code?: string } | null }>) => (await answer).error?.code;

  // Capitals in the address don't make it a different account either.
  expect(await codeOf(auth.signUp({ ...(await signUpForm()), email: email.toUpperCase() }))).toBe(
    "user_already_exists",
  );
  // A wrong password and an unknown address must give the same code, so that the answer doesn't
  // tell which addresses have accounts.
  expect(await codeOf(auth.signInWithPassword({ email, password: "wrong" }))).toBe("invalid_credentials");
  expect(await codeOf(auth.signInWithPassword({ email: "nobody@example.com", password }))).toBe("invalid_credentials");
  expect(await codeOf(auth.refreshSession({ refresh_token: "unknown" }))).toBe("refresh_token_not_found");
  const [head, , signature] = session.access_token.split(".");
  // The header and signature are genuine and only the payload is exchanged. Its expiry is far in
  // the future, so the refusal can't be due to an old token.
  const forged = Buffer.from(JSON.stringify({ sub: "x", session_id: "x", exp: 9e9 })).toString("base64url");
  expect(await codeOf(auth.getUser(`${head}.${forged}.${signature}`))).toBe("bad_jwt");
});

test("two tabs can refresh the same session at once, and older tokens are refused", async () => {
  const { session } = await backend.newMember();
  const refresh = async (refresh_token: string) => (await browser().refreshSession({ refresh_token })).data.session;
  // Both requests carry the same token and must receive the same successor; otherwise one tab
  // would be left with a session that doesn't continue.
  const [one, other] = await Promise.all([refresh(session.refresh_token), refresh(session.refresh_token)]);
  expect(one?.refresh_token).not.toBe(session.refresh_token);
  expect(other?.refresh_token).toBe(one?.refresh_token);

  // Has to come before the next line: only the use of the successor makes the first token too old.
  expect(await refresh(one?.refresh_token ?? "")).not.toBeNull();
  expect(await refresh(session.refresh_token)).toBeNull();
});

test("signing out ends this session, or every session of the member", async () => {
  const { email, password } = await backend.newMember();
  const devices = [browser(), browser(), browser()] as const;
  const tokens: string[] = [];
  // One after another, so that each token has the same position as its device.
  for (const device of devices) {
    tokens.push((await device.signInWithPassword({ email, password })).data.session?.access_token ?? "");
  }
  // Asks with the saved tokens from new browsers, so the answer depends on the service and not on
  // what a device has cleared from its store.
  const signedIn = () =>
    Promise.all(tokens.map(async (token) => (await browser().getUser(token)).data.user?.email === email));

  await devices[0].signOut({ scope: "local" });
  expect(await signedIn()).toEqual([false, true, true]);
  // The third device never signs out itself, yet its session ends too.
  await devices[1].signOut({ scope: "global" });
  expect(await signedIn()).toEqual([false, false, false]);
});

test("an access token expires, and the session continues with a new one", async () => {
  const member = await backend.newMember();
  // Two hours ahead is beyond the life of the access token but not of the refresh token.
  await backend.settings({ clockOffsetMs: 2 * 3600 * 1000 }, member.email);
  await expect(backend.edge(member, "zeduzururizi-core", "list_rps")).rejects.toMatchObject({ status: 401 });
  const { data } = await browser().refreshSession({ refresh_token: member.session.refresh_token });
  expect(await backend.edge(data, "zeduzururizi-core", "list_rps")).toEqual([]);
});

describe("links that bring a member back", () => {
  // This address already has a query, so the code must be added with an ampersand and not with a
  // second question mark.
  const home = () => `${origin}/index.html?auth_callback=1`;

  test("a mailed confirmation opens the account once, in the browser that asked for it", async () => {
    const form = await signUpForm();
    await backend.settings({ confirmationRequired: true }, form.email);
    const auth = browser();
    const { data } = await auth.signUp({ ...form, options: { ...form.options, emailRedirectTo: home() } });
    expect(data.session).toBeNull();
    // The password is right, so only the open confirmation can be the reason.
    expect((await auth.signInWithPassword({ email: form.email, password: form.password })).error?.code).toBe(
      "email_not_confirmed",
    );

    const [mail] = await backend.mails(form.email);
    const { target, code } = await follow(mail?.link);
    expect(target.href).toBe(`${home()}&code=${code}`);
    const thief = browser();
    // Gives the second browser a verifier of its own, so the exchange fails because the verifier
    // is wrong and not because there is none.
    await thief.resetPasswordForEmail("nobody@example.com");
    expect((await thief.exchangeCodeForSession(code)).error?.code).toBe("bad_code_verifier");
    // The failed attempt of the other browser must not have used up the code.
    expect((await auth.exchangeCodeForSession(code)).data.user?.email).toBe(form.email);
    // The link itself works once; a second visit leads to an address with an error code.
    expect((await follow(mail?.link)).target.searchParams.get("error_code")).toBe("otp_expired");
  });

  test("a recovery mail lets the member choose a new password", async () => {
    const { email, password } = await backend.newMember();
    const auth = browser();
    // An unknown address gets no error, so the form doesn't reveal who is a member.
    expect((await auth.resetPasswordForEmail("nobody@example.com")).error).toBeNull();
    await auth.resetPasswordForEmail(email, { redirectTo: home() });
    const [mail] = await backend.mails(email);
    const { code } = await follow(mail?.link);
    // The exchange signs this browser in, and that session is what allows a new password without
    // the old one.
    await auth.exchangeCodeForSession(code);
    await auth.updateUser({ password: "another long secret" });

    expect((await browser().signInWithPassword({ email, password })).error?.code).toBe("invalid_credentials");
    expect((await browser().signInWithPassword({ email, password: "another long secret" })).error).toBeNull();
  });

  test("a member who signs in with a provider has an account only after accepting the policies", async () => {
    const auth = browser();
    // Returns the address at the provider's entrance without opening it. Each call stores a new
    // verifier, so the code exchanged further down has to come from the latest call.
    const signIn = async () =>
      (await auth.signInWithOAuth({ provider: "discord", options: { skipBrowserRedirect: true, redirectTo: home() } }))
        .data.url ?? "";
    // Without the settings made below, the provider is not available.
    expect((await fetch(await signIn())).status).toBe(400);

    // The settings are tied to a client name here, and the request has to send the same name in
    // its header to get them.
    const name = { "x-local-client": "provider test" };
    await backend.settings(
      { providers: { google: false, apple: false, discord: true }, providerEmail: "kim@example.com" },
      "provider test",
    );
    const answer = await fetch(await signIn(), { redirect: "manual", headers: name });
    const code = new URL(answer.headers.get("location") ?? "").searchParams.get("code") ?? "";
    const { data } = await auth.exchangeCodeForSession(code);
    const read = (action: string) => backend.edge(data, "zeduzururizi-account-sync", action, { keys: [] });
    // Reading the profile works before the policies are accepted and finds none, while pulling
    // copies is refused.
    expect(await read("get_profile")).toEqual({});
    await expect(read("pull")).rejects.toMatchObject({ status: 403, code: "LEGAL_ACCEPTANCE_REQUIRED" });

    await backend.acceptPolicies(data);
    // The member never chose this handle, so it is only checked for a form that the handle rules
    // allow.
    expect(await read("get_profile")).toMatchObject({ profile: { handle: expect.stringMatching(/^\w{3,24}$/) } });
    expect(await read("pull")).toEqual({ items: [] });
  });

  test("no link sends a member's sign-in code to an unknown site", async () => {
    const { email } = await backend.newMember();
    // The second begins with the right origin as text, so comparing beginnings would not be
    // enough. The fourth has the app's own scheme but another host, and the last names a host
    // without a scheme.
    const strangers = [
      "https://stranger.example/",
      `${origin}.stranger.example/`,
      "javascript:alert(1)",
      "zeduzururizi://other/callback",
      "//stranger.example",
    ];
    // One at a time, so that the mails can be compared with this list in order.
    for (const redirectTo of strangers) await browser().resetPasswordForEmail(email, { redirectTo });
    await browser().resetPasswordForEmail(email, { redirectTo: "zeduzururizi://auth/callback" });

    const targets = await Promise.all(
      (await backend.mails(email)).map(async ({ link }) => (await follow(link)).target),
    );
    // Each unknown address is replaced by the start page. The query is cut off before comparing,
    // because the codes differ from link to link.
    const homeward = strangers.map(() => `${origin}/`);
    expect(targets.map((target) => target.href.split("?")[0])).toEqual([...homeward, "zeduzururizi://auth/callback"]);
  });
});
