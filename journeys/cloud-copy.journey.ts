/*
 * These browser tests check that a member's library in local storage and the rows of
 * `device_copies` stay in step through sign-outs, lost answers and work on two devices. The
 * helpers run code inside the page: `change` writes storage as a story page would, `sync` drives
 * `window.RerozoraCloudSync`, and `storedText` and `backups` read the outcome, which the tests
 * compare with the table. Pages of one browser context share storage, so a second device needs
 * `deviceOf`, while a second tab is just another page. The last two tests use the same pages for
 * founder tools and error reports.
 */
import type { Browser, Page } from "@playwright/test";
import type { TestMember } from "../local-backend/testing";
import { expect, openPage, signInOn, test, waitUntilShown } from "./fixtures";

const PERSONAS = "rerozora-personas";
const DRAFT = "rerozora-draft";

/**
 * Gives null for a key that doesn't exist, which is how the tests tell a library that was put away
 * from one that is empty.
 */
const storedText = (page: Page, key: string) => page.evaluate((name) => localStorage.getItem(name), key);
/**
 * `evaluate` passes a single argument into the page, so key and value travel as a pair. The
 * browser sends the storage event for such a write to other open pages of the site, not to the
 * page that wrote.
 */
const change = (page: Page, key: string, value: string) =>
  page.evaluate(([name = "", text = ""]) => localStorage.setItem(name, text), [key, value]);
const backups = (page: Page) =>
  page.evaluate(() => (window.RerozoraCloudSync?.backups() ?? []).map((key) => localStorage.getItem(key)));

/** Waits for a pass that may be running, and then for a whole new one. */
const sync = (page: Page) =>
  page.evaluate(async () => {
    await window.RerozoraCloudSync?.sync();
    await window.RerozoraCloudSync?.sync();
    // If the sync object is missing this is undefined, which matches neither "synced" nor "error",
    // so a test that compares the state fails.
    return window.RerozoraCloudSync?.status().state;
  });

/** One device: a browser of its own. `waitForLoads` waits until its page has been loaded that many times. */
async function deviceOf(browser: Browser, member: TestMember) {
  // A context has its own storage, session and offline switch, so two devices share nothing but
  // the account.
  const context = await browser.newContext();
  await signInOn(context, member);
  const page = await context.newPage();
  // The listener is attached before the first `goto`, so that load counts as 1, and later reloads
  // that the page starts by itself are counted too.
  let loads = 0;
  page.on("domcontentloaded", () => {
    loads += 1;
  });
  await page.goto("/home.html");
  // The number is exact, and the count never falls. A page that reloads once too often therefore
  // fails here just like one that reloads too rarely.
  const waitForLoads = async (times: number) => {
    // A page that is still loading reloads only at its next check, and these come less and less often.
    await expect.poll(() => loads, { timeout: 40_000 }).toBe(times);
    await waitUntilShown(page);
  };
  return { context, page, waitForLoads };
}

/**
 * With `remember` set to false, the session lives in one tab, which the first test needs for its
 * second tab. The choice crosses into the page as text, so the argument list holds strings alone.
 */
const signIn = (page: Page, { email, password }: TestMember, remember = true) =>
  page.evaluate(
    ([name = "", secret = "", stay]) => window.RerozoraBackend?.signIn(name, secret, { remember: stay === "yes" }),
    [email, password, remember ? "yes" : "no"],
  );

test("two members share a device, and each finds their own library and nothing of the other's", async ({
  page,
  context,
  backend,
}) => {
  const [member, other] = await Promise.all([backend.newMember(), backend.newMember()]);
  // `updated_at` is part of the comparison, so a row that is written again with the same text but
  // a new time also counts as changed.
  const copies = () =>
    backend.sql("select key, value, updated_at from device_copies where user_id = $1 order by key", [member.id]);
  await openPage(page, "/home.html");
  await signIn(page, member);
  await change(page, PERSONAS, '{"personas":["Ayla"]}');
  await change(page, DRAFT, '{"characters":["Bram"]}');
  expect(await sync(page)).toBe("synced");
  const before = await copies();
  expect(before).toHaveLength(2);

  await page.evaluate(() => window.RerozoraBackend?.signOut());
  expect(await storedText(page, PERSONAS)).toBeNull();
  await signIn(page, other);
  // The state isn't checked here. What counts is that this pass neither brings the first member's
  // texts back nor stores them under the second member's id.
  await sync(page);
  expect([await storedText(page, PERSONAS), await storedText(page, DRAFT)]).toEqual([null, null]);
  expect(await backend.sql("select key from device_copies where user_id = $1", [other.id])).toEqual([]);

  await signIn(page, member, false);
  await page.reload();
  expect(await storedText(page, PERSONAS)).toBe('{"personas":["Ayla"]}');

  // This session only exists in its tab. A second tab isn't signed in, and puts the library away.
  const second = await context.newPage();
  // Both tabs use one local storage, so when this one puts the library away, it is gone for the
  // first tab as well.
  await openPage(second, "/home.html");
  await expect.poll(() => storedText(second, PERSONAS)).toBeNull();
  // The first tab is still signed in while its storage has been emptied by the other. This pass
  // must not take the missing texts for deletions, so the rows have to equal `before`, times
  // included.
  await sync(page);
  expect(await copies()).toEqual(before);

  await page.bringToFront();
  // The event is dispatched by hand, so the step doesn't depend on whether the browser sends one.
  // The texts return some time later, hence the poll.
  await page.evaluate(() => window.dispatchEvent(new Event("focus")));
  await expect.poll(() => storedText(page, PERSONAS)).toBe('{"personas":["Ayla"]}');
  expect(await storedText(page, DRAFT)).toBe('{"characters":["Bram"]}');
  await sync(page);
  expect(await copies()).toEqual(before);
});

/**
 * `libraryOf("first", "desk")` gives
 * `{"characters":[{"id":"first","name":"first"},{"id":"desk","name":"desk"}]}`. Libraries are
 * compared as text, so the order of the ids matters.
 */
const libraryOf = (...ids: string[]) => JSON.stringify({ characters: ids.map((id) => ({ id, name: id })) });

test("two devices that were offline both end up with all changes, and typed text stays", async ({
  browser,
  backend,
}) => {
  const member = await backend.newMember();
  const phone = await deviceOf(browser, member);
  await phone.waitForLoads(1);
  await change(phone.page, DRAFT, libraryOf("first"));
  await sync(phone.page);
  const desk = await deviceOf(browser, member);
  // The first load opens the page with empty storage, and the second is the reload with the copy
  // from the account. The phone had nothing to fetch and stayed at 1.
  await desk.waitForLoads(2);
  expect(await storedText(desk.page, DRAFT)).toBe(libraryOf("first"));
  // The new device has just reloaded for its first copy. Without this, it would wait before it reloads again.
  await desk.page.evaluate(() => sessionStorage.setItem("rerozora.sync.reloaded", "0"));

  // Both go offline before either changes anything, so each change starts from the same library,
  // the one with just "first".
  await Promise.all([phone.context.setOffline(true), desk.context.setOffline(true)]);
  await change(phone.page, DRAFT, libraryOf("first", "phone"));
  await change(desk.page, DRAFT, libraryOf("first", "desk"));
  expect(await sync(phone.page)).toBe("error");
  await phone.context.setOffline(false);
  // The phone delivers first. The desk then meets an account that has moved on since its own last
  // pass, and has to merge.
  expect(await sync(phone.page)).toBe("synced");

  await desk.page.evaluate(() => {
    const field = document.createElement("textarea");
    document.body.append(field);
    field.id = "letter";
  });
  // This text exists only in the open page, so a reload would lose it.
  await desk.page.locator("#letter").fill("Dear diary");
  await desk.context.setOffline(false);
  await sync(desk.page);
  expect(await desk.page.locator("#letter").inputValue()).toBe("Dear diary");
  // The desk's storage still has its own version, although its change has reached the account. The
  // merged library waits until the page can be reloaded.
  expect(await storedText(desk.page, DRAFT)).toBe(libraryOf("first", "desk"));
  // In the merged order, what the account already had comes first, then what the desk added.
  const all = libraryOf("first", "phone", "desk");
  // The account and the other device have both changes all the same. That device may just be reloading by itself.
  await phone.page.reload().catch(() => {});
  // Reading storage fails while a page is being replaced. The null makes the poll try again
  // instead of ending the test.
  await expect.poll(() => storedText(phone.page, DRAFT).catch(() => null)).toBe(all);

  // The next page has no typed text to lose. It takes the newer copy and reloads exactly once.
  await desk.page.goto("/home.html");
  // Two loads came before, `goto` makes three, and the reload for the merged copy makes four. The
  // same check after one more pass shows that the page doesn't go on reloading.
  await desk.waitForLoads(4);
  expect(await storedText(desk.page, DRAFT)).toBe(all);
  expect(await sync(desk.page)).toBe("synced");
  await desk.waitForLoads(4);

  // Newer data doesn't close an open dialog. The page reloads for it once the dialog is closed.
  await desk.page.locator(".story-card").first().getByRole("button", { name: "Start" }).click();
  // This drops "first" and "desk", so the test also covers removals: the desk must end with
  // "phone" alone and not merge the old ones back in.
  await change(phone.page, DRAFT, libraryOf("phone"));
  await sync(phone.page);
  // Lifts the wait between two reloads again, so that the open dialog is what holds this one back.
  await desk.page.evaluate(() => sessionStorage.setItem("rerozora.sync.reloaded", "0"));
  await sync(desk.page);
  expect(await storedText(desk.page, DRAFT)).toBe(all);
  await expect(desk.page.getByRole("dialog")).toBeVisible();
  await desk.page.keyboard.press("Escape");
  // Not awaited, because the page may reload in the middle of the pass, and an `evaluate` that is
  // still waiting would then fail.
  await desk.page.evaluate(() => void window.RerozoraCloudSync?.sync());
  await desk.waitForLoads(5);
  expect(await storedText(desk.page, DRAFT)).toBe(libraryOf("phone"));
  expect(await backups(desk.page)).toEqual([]);
  await Promise.all([phone.context.close(), desk.context.close()]);
});

test("a sync whose answer is lost or late loses no change", async ({ page, backend, member }) => {
  await openPage(page, "/home.html");
  await sync(page);
  await change(page, DRAFT, "first");
  // The push is handled, but its answer is dropped. `sync` runs two passes and reports the state
  // after the second, so "synced" means that the page got over the loss.
  await backend.fault({ call: "functions/zeduzururizi-account-sync/push", member: member.id, drop: "after" });
  expect(await sync(page)).toBe("synced");
  const held = await backend.hold({ call: "functions/zeduzururizi-account-sync/push", member: member.id });
  await change(page, DRAFT, "second");
  // Waiting for this pass would block the test, since its answer is held until `release`.
  // `arrived` makes sure that "second" is on its way before the page is left.
  await page.evaluate(() => void window.RerozoraCloudSync?.sync());
  await held.arrived();
  // The member opens the next page and makes a change there before the answer arrives.
  await page.goto("/create.html", { waitUntil: "commit" });
  // `goto` returned at "commit", without waiting for the page to finish loading, so "third" is
  // written while the push of "second" is still unanswered.
  await change(page, DRAFT, "third");
  await held.release();
  await waitUntilShown(page);
  await sync(page);
  expect(await storedText(page, DRAFT)).toBe("third");
  // The late answer concerns the page's own earlier push. It must not be treated as a conflict
  // that sets a copy aside.
  expect(await backups(page)).toEqual([]);
  const stored = await backend.sql("select value from device_copies where user_id = $1", [member.id]);
  expect(stored).toEqual([{ value: "third" }]);
});

test("founder tools appear only when the service allows them, and disappear at sign-out", async ({
  page,
  backend,
  member,
}) => {
  const links = page.locator("[data-sor-founder-entry]");
  await openPage(page, "/home.html");
  const asked = () => backend.calls("functions/zeduzururizi-core/bootstrap_account", member.id);
  // Zero links would also be found on a page that hasn't asked yet. Waiting for the call first
  // gives the next check its meaning.
  await expect.poll(async () => (await asked()).length).toBeGreaterThan(0);
  await expect(links).toHaveCount(0);

  // The role changes in the database alone, so the page has to be reloaded to ask for it again.
  await backend.sql("update profiles set role = 'Owner' where id = $1", [member.id]);
  await page.reload();
  await expect(links).toHaveText("Founder / Admin Tools");
  await openPage(page, "/profile.html");
  await links.click();
  await expect(page.locator("#founder-auth-status")).toHaveText(
    "Verified Owner account. Tools without connected backend services remain unavailable.",
  );
  await expect(page.getByRole("heading", { name: "Remote Configuration" })).toBeVisible();
  await expect(page.getByRole("button", { disabled: false })).toHaveCount(0);
  await page.goBack();
  // The links must be back before sign-out, or the count of zero below would prove nothing.
  await expect(links.first()).toBeAttached();
  const left = await page.evaluate(async () => {
    // The -1 stays if the session event never comes, so that case can't pass for zero links. The
    // count is taken inside the listener, so the links must be gone by the time the event gets
    // there.
    let after = -1;
    window.addEventListener("rerozora:session", () => {
      after = document.querySelectorAll("[data-sor-founder-entry]").length;
    });
    await window.RerozoraBackend?.signOut();
    return after;
  });
  expect(left).toBe(0);
  await page.goto("/founder-admin.html");
  await expect(page.locator("#founder-auth-status")).toHaveText("Sign in to continue.");
  await expect(page.locator("#founder-panel")).toBeHidden();
});

test("errors are reported only if the member allows it, and without private text", async ({
  context,
  backend,
  member,
}) => {
  const page = await context.newPage();
  await openPage(page, "/home.html");
  // The timeout lets `evaluate` return first. The error is then uncaught in the page, where error
  // reporting can see it, instead of failing the test.
  const fail = () =>
    page.evaluate(
      () =>
        void setTimeout(() => {
          throw new Error("my secret story");
        }, 0),
    );
  const reports = () => backend.sql("select * from error_reports where user_id = $1", [member.id]);
  // This failure comes before consent and the next one after it. One row is expected for the two.
  await fail();
  await page.evaluate(() => window.RerozoraConsent?.save({ analytics: true, diagnosticsNoticeVersion: 1 }));
  await fail();
  await expect.poll(reports).toHaveLength(1);
  const [report] = await reports();
  expect(report).toMatchObject({
    event_kind: "js_error",
    error_code: "ScriptError",
    platform: "web",
    app_version: "2.0.0",
  });
  // The whole row is searched as text, so the message is caught in whichever column it might turn
  // up.
  expect(JSON.stringify(report)).not.toContain("secret");
});
