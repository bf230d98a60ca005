/*
 * Walks a browser through sign-up, login, password reset, logout and the acceptance of policies
 * against a local backend. Tests reach that backend through backendOf to create members, read
 * mails and recorded calls, and make a chosen call fail or wait. Such interventions name one
 * address, so tests with fresh members don't disturb each other. The helpers for logging in and
 * out submit without waiting for the result, so their callers must go on with an expected status,
 * address or held call. Who counts as signed in is asked of the page itself through memberOn.
 */
import { type Browser, expect, type Page, test } from "@playwright/test";
import { localBackendAt } from "../local-backend/testing";
import { selectNamed } from "./fixtures";

/**
 * Shared by the sign-up form and by members created directly at the backend, so logIn can use it
 * for either.
 */
const PASSWORD = "moonlit-castle-27";

/**
 * Playwright types baseURL as optional, hence the fallback.
 */
const backendOf = (baseURL: string | undefined) => localBackendAt(baseURL ?? "");
const freshEmail = () => `j${crypto.randomUUID().slice(0, 8)}@example.com`;

/**
 * Returns right after the click, whether or not the login succeeds, so the same helper serves
 * refused logins too. Both fields are overwritten, which allows a second call on the same form.
 */
async function logIn(page: Page, email: string, password: string) {
  await page.getByLabel("Email").fill(email);
  // getByLabel also finds labels that merely contain the word, whatever their case. The role keeps
  // out buttons that mention the password.
  await page.getByRole("textbox", { name: "Password" }).fill(password);
  await page.getByRole("button", { name: "Log In" }).click();
}

/**
 * Doesn't wait for the service's answer. One test holds that answer back and would hang here
 * otherwise.
 */
async function logOut(page: Page) {
  // A click fails if its locator matches several elements, so one is picked.
  await page.getByRole("button", { name: "Open options" }).first().click();
  await page.getByRole("link", { name: "Log Out" }).click();
}

/**
 * Fills in the whole form but doesn't submit it, so that a test can first spoil a field or read a
 * policy.
 */
async function fillSignUp(page: Page, email: string) {
  await page.getByLabel("Email").fill(email);
  // The suggestion is switched on before the name is typed and has to follow it: "Zoë Ann" loses
  // its accent, space and capitals and becomes zoeann, an underscore and four digits.
  await page.getByLabel("Suggest a handle from my display name").check();
  await page.getByLabel("Display Name", { exact: true }).fill("Zoë Ann");
  await expect(page.getByLabel("Public Handle")).toHaveValue(/^zoeann_\d{4}$/);
  // The suggested handle's four digits may already be taken by another run.
  await page.getByLabel("Public Handle").fill(`Zoe_${email.slice(1, 9)}`);
  // A locator is looked up anew at each use, so it stays valid through the retries below.
  const country = selectNamed(page, "Country");
  // Typed letters only count as one word if they follow quickly, which a busy machine may not manage.
  await expect(async () => {
    // "United" alone begins the names of several countries. The K settles which one is meant.
    await country.pressSequentially("United K");
    // Shorter than the default, so that a failed try ends soon. The pause of 1500 ms before the
    // next one keeps its letters from joining those already typed.
    await expect(country).toHaveText("United Kingdom", { timeout: 1000 });
  }).toPass({ intervals: [1500] });
  await page.getByLabel("Date of Birth").fill("1994-05-02");
  await page.getByRole("textbox", { name: "Password" }).fill(PASSWORD);
  // Covers the required boxes without naming them. all() takes what is there at this moment and
  // doesn't wait, so the form must already be drawn, which the steps above ensure.
  for (const box of await page.locator("fieldset input[required]").all()) await box.check();
}

/**
 * A new context has its own cookies and storage, so it acts as another device on which nobody is
 * signed in yet.
 */
const anotherBrowser = async (browser: Browser) => (await browser.newContext()).newPage();

/** The email of the member whom the page takes as signed in. */
const memberOn = (page: Page) => page.evaluate(async () => (await window.RerozoraBackend?.ready)?.email ?? null);

test("a newcomer signs up and is then signed in", async ({ page, baseURL }) => {
  const email = freshEmail();
  await page.goto("/auth.html");
  await page.getByRole("link", { name: "Sign Up" }).click();
  await fillSignUp(page, email);
  await page.getByRole("link", { name: "Privacy Policy" }).click();
  const policy = page.getByRole("dialog", { name: "Privacy Policy" });
  // Counting starts at 0, so this is the second heading: the text of the policy has arrived, not
  // just its title.
  await expect(policy.getByRole("heading", { level: 2 }).nth(1)).toBeVisible();
  // Markdown signs left in the text would mean that it was shown without being formatted.
  await expect(policy).not.toContainText(/##|\*\*/);
  // Not awaited yet: the listener has to exist before the click, or the popup could open
  // unnoticed.
  const elsewhere = page.waitForEvent("popup");
  // Mail links are left out because they open no page to wait for.
  await policy.locator(".document-text a:not([href^=mailto])").first().click();
  await (await elsewhere).close();
  await page.keyboard.press("Escape");
  // Nothing is filled in again, so the form must have kept its values while the policy and the
  // other page were open.
  await page.getByRole("button", { name: "Create Account" }).click();
  await page.waitForURL("**/home.html");
  expect(await memberOn(page)).toBe(email);
  // The sign-up itself doesn't say which build showed the policies, so a second call does.
  const accepted = await backendOf(baseURL).calls("rpc/zeduzururizi_accept_legal_v3", email);
  // For arrays toMatchObject also compares the length, so a second acceptance would fail here,
  // too.
  expect(accepted.map(({ body }) => body)).toMatchObject([{ p_distribution: "DIRECT", p_terms_accepted: true }]);
});

test("a newcomer sees at the field why the service refuses their handle", async ({ page, baseURL }) => {
  const backend = backendOf(baseURL);
  // This member exists just to occupy a handle.
  const { handle } = await backend.newMember();
  const email = freshEmail();
  await page.goto("/auth.html?view=signup");
  await fillSignUp(page, email);
  const create = page.getByRole("button", { name: "Create Account" });
  // A name made of spaces must be treated as missing, and the focus has to lead to the field at
  // fault.
  await page.getByLabel("Display Name", { exact: true }).fill("    ");
  await create.click();
  await expect(page.getByLabel("Display Name", { exact: true })).toBeFocused();
  await page.getByLabel("Display Name", { exact: true }).fill("Zoë");
  // With its @ the handle must still be recognized as the one that is taken.
  await page.getByLabel("Public Handle").fill(`@${handle}`);
  await create.click();
  await expect(page.getByRole("status")).toHaveText("This handle is already taken.");
  await expect(page.getByLabel("Public Handle")).toBeFocused();
  // The service may also notice only when it saves the account. Then it says no more than this.
  const refuse = { status: 500, error: "Database error saving new user", code: "unexpected_failure" };
  // Without "lasting" the fault is used up by one call, which is why the last attempt below can
  // succeed though nothing clears it.
  await backend.fault({ call: "auth/signup", member: email, refuse });
  await create.click();
  await expect(page.getByRole("status")).toHaveText(/^Your account could not be created\. Try another public handle/);
  await expect(page.getByLabel("Public Handle")).toBeFocused();
  // The longest handle fits into the field even when it is pasted with its `@`.
  await page.getByLabel("Public Handle").fill(`@${handle.padEnd(30, "_")}`);
  await create.click();
  await page.waitForURL("**/home.html");
  await page.getByRole("button", { name: "Open options" }).click();
  await expect(page.locator(".options-profile")).toContainText(`Zoë@${handle.padEnd(30, "_")}`);
});

/** Signs up with a service that wants the address confirmed. Returns the link from its mail. */
async function signUpToConfirm(page: Page, baseURL: string | undefined, email: string): Promise<string> {
  const backend = backendOf(baseURL);
  // Set before the form is sent, and for this address alone, so other sign-ups keep their
  // settings.
  await backend.settings({ confirmationRequired: true }, email);
  await page.goto("/auth.html?view=signup");
  await fillSignUp(page, email);
  await page.getByRole("button", { name: "Create Account" }).click();
  await expect(page.getByRole("status")).toHaveText(/^Check your email to confirm your account, then log in\./);
  await expect(page.getByLabel("Email")).toHaveValue(email);
  // The address stays for the coming login, while the password must not remain in the form.
  await expect(page.getByRole("textbox", { name: "Password" })).toHaveValue("");
  const [mail] = await backend.mails(email);
  return mail?.link ?? "";
}

test("a newcomer who confirms their address is signed in, and the browser stores no code", async ({
  page,
  baseURL,
}) => {
  const email = freshEmail();
  // The link is opened in the browser that signed up, which is what lets it sign the newcomer in
  // directly. The next test opens it elsewhere.
  await page.goto(await signUpToConfirm(page, baseURL, email));
  await page.waitForURL("**/home.html");
  expect(await memberOn(page)).toBe(email);
  // Spreading copies the stored entries into one object, so the search covers names and values of
  // both storages.
  expect(await page.evaluate(() => JSON.stringify({ ...sessionStorage, ...localStorage }))).not.toContain("code=");
});

test("after confirming their address on another device, a newcomer can log in there", async ({
  page,
  browser,
  baseURL,
}) => {
  const email = freshEmail();
  const link = await signUpToConfirm(page, baseURL, email);
  await page.goto("/auth.html?view=login");
  // The password is right, so the refusal can come only from the missing confirmation, and has to
  // say so.
  await logIn(page, email, PASSWORD);
  await expect(page.getByRole("status")).toHaveText(/^This email address has not been confirmed yet\./);

  const elsewhere = await anotherBrowser(browser);
  await elsewhere.goto(link);
  // This browser didn't begin the sign-up, so the link confirms the address here but signs nobody
  // in.
  await expect(elsewhere.getByRole("status")).toHaveText(
    /^If you were confirming your email, you’re all set: log in now\./,
  );
  // The pattern ends with the view, so nothing from the link may be left behind it in the address.
  expect(elsewhere.url()).toMatch(/auth\.html\?view=login$/);
  await logIn(elsewhere, email, PASSWORD);
  await elsewhere.waitForURL("**/home.html");
});

test("a wrong password and a broken connection say what to do, and the email stays", async ({ page, baseURL }) => {
  const backend = backendOf(baseURL);
  const member = await backend.newMember({ password: PASSWORD });
  await page.goto("/auth.html?view=login");
  // The spaces around the address are deliberate: below, the field has to hold it without them.
  await logIn(page, ` ${member.email} `, "not this one");
  // Looked up at each use, so it serves for the message of every attempt that follows.
  const status = page.getByRole("status");
  await expect(status).toHaveText(
    "Incorrect email or password. Use Show password to check what was filled in, or reset your password.",
  );
  await expect(page.getByLabel("Email")).toHaveValue(member.email);
  const password = page.getByRole("textbox", { name: "Password" });
  await expect(password).toHaveValue("");

  // A lasting fault stays until clear() is called, however often the page tries again.
  const cut = await backend.fault({ call: "auth/password", member: member.email, drop: "before", lasting: true });
  // The refused login has emptied this field. Filling also focuses it, so Enter submits the form.
  await password.fill(PASSWORD);
  await page.keyboard.press("Enter");
  await expect(status).toHaveText(/^No connection to the account service\./);

  await cut.clear();

  // From here to the stories by keyboard alone.
  await password.fill(PASSWORD);
  // From the password field, Tab must reach the button that shows the password. Enter then presses
  // it instead of submitting, which the changed type of the field proves.
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await expect(page.getByLabel("Password", { exact: true })).toHaveAttribute("type", "text");
  await password.press("Enter");
  await page.waitForURL("**/home.html");
  expect(await memberOn(page)).toBe(member.email);

  // A member who is already signed in gets no login form but is led on to Home.
  await page.goto("/auth.html?view=login");
  await page.waitForURL("**/home.html");
});

test("a forgotten password is replaced by the mailed link", async ({ page, browser, baseURL }) => {
  const backend = backendOf(baseURL);
  const member = await backend.newMember({ password: PASSWORD });
  // The member has chosen not to stay signed in, and opens the link from the mail in another tab.
  await page.goto("/auth.html?view=login");
  // Storage belongs to the site's origin, so a page of the site must be open before this can be
  // set.
  await page.evaluate(() => localStorage.setItem("rerozora.auth.remember", "false"));
  await page.getByRole("link", { name: "Forgot password?" }).click();
  await page.getByLabel("Email").fill(member.email);
  await page.getByRole("button", { name: "Send Reset Link" }).click();
  await expect(page.getByRole("status")).toHaveText(/^If an account exists for this address/);

  const [mail] = await backend.mails(member.email);
  // A tab of the same context shares localStorage but has its own sessionStorage, so the link must
  // work without anything kept for the first tab alone.
  const tab = await page.context().newPage();
  await tab.goto(mail?.link ?? "");
  await expect(tab.getByRole("heading", { name: "Choose a new password" })).toBeVisible();
  expect(tab.url()).toMatch(/account-sign-in\.html#\/auth\/password$/);
  await tab.getByRole("textbox", { name: "Password" }).fill("another-castle-28");
  await tab.getByRole("button", { name: "Update password" }).click();
  await expect(tab.getByText("Your password has been updated.")).toBeVisible();
  await tab.getByRole("link", { name: "Continue to your stories" }).click();
  await tab.waitForURL("**/home.html");

  // A fresh browser has no session to fall back on, so its two logins really test the passwords:
  // the old one must fail and the new one succeed.
  const elsewhere = await anotherBrowser(browser);
  await elsewhere.goto("/auth.html?view=login");
  await logIn(elsewhere, member.email, PASSWORD);
  await expect(elsewhere.getByRole("status")).toHaveText(/^Incorrect email or password\./);
  await logIn(elsewhere, member.email, "another-castle-28");
  await elsewhere.waitForURL("**/home.html");
});

test("signing out ends every session, and without a network at least this one", async ({ page, browser, baseURL }) => {
  const backend = backendOf(baseURL);
  const member = await backend.newMember({ password: PASSWORD });
  const elsewhere = await anotherBrowser(browser);
  // Both browsers hold a session of the same member before either logs out.
  for (const place of [page, elsewhere]) {
    await place.goto("/auth.html?view=login");
    await logIn(place, member.email, PASSWORD);
    await place.waitForURL("**/home.html");
  }
  await logOut(page);
  await expect(page.getByRole("status")).toHaveText("You have been signed out. This applies to all your devices.");
  expect(page.url()).toMatch(/auth\.html\?view=login$/);
  // The reload makes the other browser start anew, and there it must find its session ended.
  await elsewhere.reload();
  expect(await memberOn(elsewhere)).toBeNull();

  await logIn(page, member.email, PASSWORD);
  await page.waitForURL("**/home.html");
  // Never cleared, which harms no other test because it is tied to this member.
  await backend.fault({ call: "auth/logout", member: member.email, drop: "before", lasting: true });
  await logOut(page);
  await expect(page.getByRole("status")).toHaveText(/^Signed out on this device\. The server could not be reached/);
  // Shows that the session is gone from the browser's storage as well, not just from the open
  // page.
  await page.reload();
  expect(await memberOn(page)).toBeNull();
});

test("logging out takes effect before the service answers, and a link to sign out asks first", async ({
  page,
  baseURL,
}) => {
  const backend = backendOf(baseURL);
  const member = await backend.newMember({ password: PASSWORD });
  await page.goto("/auth.html?view=login");
  await logIn(page, member.email, PASSWORD);
  await page.waitForURL("**/home.html");

  // Such a link could be followed by accident, so opening it must not end the session by itself.
  await page.goto("/auth.html?view=login&signout=1");
  const question = page.getByRole("dialog", { name: "Sign out?" });
  await question.getByRole("button", { name: "Stay signed in" }).click();
  await page.waitForURL("**/home.html");
  // Staying signed in must not have sent even one logout request.
  expect(await backend.calls("auth/logout", member.id)).toEqual([]);

  // The request will reach the service but get no answer until release().
  const held = await backend.hold({ call: "auth/logout", member: member.email });
  await logOut(page);
  await held.arrived();
  // The new tab shares the storage of the old one, which closes while its logout is still
  // unanswered. Whatever ends the session here must therefore have happened before the answer.
  const next = await page.context().newPage();
  await page.close();
  await next.goto("/home.html");
  expect(await memberOn(next)).toBeNull();
  expect(await next.evaluate(() => localStorage.getItem("rerozora.account.owner"))).toBe("");
  // Lets the waiting request finish, now that nothing depends on it.
  await held.release();
});

test("after asking for a new password twice, the newest mail works even if the older one was tried first", async ({
  page,
  baseURL,
}) => {
  const backend = backendOf(baseURL);
  const member = await backend.newMember({ password: PASSWORD });
  // The values are unused, the loop just runs twice. Loading the form anew each time removes the
  // earlier status, so the wait can't be met by the first request's message.
  for (const _ of ["first", "second"]) {
    await page.goto("/auth.html?view=reset");
    await page.getByLabel("Email").fill(member.email);
    await page.getByRole("button", { name: "Send Reset Link" }).click();
    await expect(page.getByRole("status")).toHaveText(/^If an account exists for this address/);
  }
  // The mails come in the order in which they were sent.
  const [older, newest] = await backend.mails(member.email);
  // Opened first on purpose: the failed try must not use up what the newest link needs.
  await page.goto(older?.link ?? "");
  await expect(page.getByRole("status")).toHaveText(/request a new link in this browser\.$/);
  await page.goto(newest?.link ?? "");
  await expect(page.getByRole("heading", { name: "Choose a new password" })).toBeVisible();
});

test("logging in says so when the browser stores nothing for the site", async ({ page, baseURL }) => {
  const member = await backendOf(baseURL).newMember({ password: PASSWORD });
  // Runs before the page's own scripts on each load, so it has to be registered before goto.
  await page.addInitScript(() => {
    for (const name of ["localStorage", "sessionStorage"]) {
      Object.defineProperty(window, name, {
        // Merely reading the property throws, as in a browser that blocks storage. Code that
        // guards just getItem or setItem would still fail.
        get() {
          throw new DOMException("Access is denied for this document.", "SecurityError");
        },
      });
    }
  });
  await page.goto("/auth.html?view=login");
  // The member and password are valid, so the message below is due to the storage alone.
  await logIn(page, member.email, PASSWORD);
  await expect(page.getByRole("status")).toHaveText(/^Your browser is blocking this site’s data/);
});

test("sign-in providers appear only if the service offers them, and members come back signed in", async ({
  browser,
  baseURL,
}) => {
  const backend = backendOf(baseURL);
  // Serves as a key for a visitor who has no account yet. The header carries it on the requests of
  // this context, the settings below apply to it, and the provider later reports it as the
  // member's address.
  const client = freshEmail();
  const context = await browser.newContext({ extraHTTPHeaders: { "x-local-client": client } });
  const page = await context.newPage();
  await page.goto("/auth.html?view=login");
  await expect(page.getByRole("button", { name: "Log In" })).toBeVisible();
  // Before the service has answered there are no buttons in any case, so checking earlier would
  // prove nothing.
  await page.waitForLoadState("networkidle");
  await expect(page.getByRole("button", { name: /Continue with/ })).toHaveCount(0);
  await expect(page.getByText("or continue with")).toBeHidden();

  await backend.settings({ providers: { google: true, apple: false, discord: false }, providerEmail: client }, client);
  // The address of a return from a provider that failed. The page must use its own words and not
  // the description given there.
  await page.goto("/auth.html?error=access_denied&error_description=x#/auth/login");
  await expect(page.getByRole("status")).toHaveText("Sign-in was cancelled or could not finish. Try again.");
  // One of the three providers is switched on, so one button is expected.
  await expect(page.getByRole("button", { name: /Continue with/ })).toHaveCount(1);
  await page.getByRole("button", { name: "Continue with Google" }).click();
  await page.waitForURL("**/home.html");
  expect(await memberOn(page)).toBe(client);
});

test("changed policies are accepted when the member is ready", async ({ page, baseURL }) => {
  const backend = backendOf(baseURL);
  const member = await backend.newMember({ password: PASSWORD });
  await page.goto("/auth.html?view=login");
  await logIn(page, member.email, PASSWORD);
  await page.waitForURL("**/home.html");
  // Turns both outcomes into text: "read" or the message of the failure. A rejection would
  // otherwise end the test inside evaluate.
  const readStories = () =>
    page.evaluate(() =>
      window.RerozoraBackend?.edge("zeduzururizi-core", "list_rps").then(
        () => "read",
        (failure: Error) => failure.message,
      ),
    );
  // Puts the member in the position of someone who hasn't accepted the current policies, though
  // the session goes on.
  await backend.sql("delete from legal_acceptances where user_id = $1", [member.id]);
  expect(await readStories()).not.toBe("read");
  // A second refused call, to show that the notice below isn't added twice.
  await readStories();
  // The library has an alert of its own that says why it is empty.
  const notice = page.getByRole("alert").filter({ has: page.getByRole("link", { name: "Review policies" }) });
  await expect(notice).toHaveCount(1);
  // The member must be told without being taken away from the page.
  expect(page.url()).toMatch(/home\.html$/);

  await notice.getByRole("link", { name: "Review policies" }).click();
  await expect(page.getByRole("heading", { name: "Review the current policies" })).toBeVisible();
  const accept = page.getByRole("button", { name: "Accept and continue" });
  await page.getByRole("checkbox").check();
  // The call succeeds but reports that nothing was accepted. The page must look at that answer and
  // not just at the status. The fault is spent after one call, so the second click goes through.
  await backend.fault({ call: "rpc/zeduzururizi_accept_legal_v3", member: member.email, set: { accepted: false } });
  await accept.click();
  await expect(page.getByText("Acceptance could not be confirmed.")).toBeVisible();
  await accept.click();
  await page.waitForURL("**/home.html");
  expect(await readStories()).toBe("read");

  // An address with both a query and a fragment: after accepting, the member must return to
  // precisely this story and view.
  const story = `/rp-chat-v2/index.html?rp=${await backend.newRp(member)}#/chat`;
  await backend.sql("delete from legal_acceptances where user_id = $1", [member.id]);
  await page.goto(story);
  await notice.getByRole("link", { name: "Review policies" }).click();
  await page.getByRole("checkbox").check();
  await accept.click();
  await page.waitForURL(`**${story}`);
  await expect(page.locator("#message-input")).toBeVisible();
});
