/*
 * Checks that members who share a browser don't see each other's text, and that each finds their
 * own again. The first tests play one situation each: somebody signs in or out, often in another
 * tab, and then fields, dialogs, lists or storage are examined. The last test draws random steps
 * for two members on two devices instead, and after each step compares the stored values with the
 * owner of the device. Its helpers mark each written line with its member's id and ask again when
 * a reload gets in the way.
 */
import type { Page } from "@playwright/test";
import type { TestMember } from "../local-backend/testing";
import { expect, openFully, openPage, signInOn, test, waitUntilDrawn, waitUntilShown } from "./fixtures";

/**
 * `as const` turns the values into a tuple, so that the name, the secret and the boolean keep
 * their own types inside the page. With `remember` set to false, the sign-in is meant for one tab.
 */
const signIn = (page: Page, { email, password }: TestMember, remember = true) =>
  page.evaluate(([name, secret, stay]) => window.RerozoraBackend?.signIn(name, secret, { remember: stay }), [
    email,
    password,
    remember,
  ] as const);
const signOut = (page: Page) => page.evaluate(() => window.RerozoraBackend?.signOut({ scope: "local" }));

test("an open story is hidden while its member is signed out, and never shown to the next one", async ({
  page,
  context,
  backend,
}) => {
  const [member, next] = await Promise.all([backend.newMember(), backend.newMember()]);
  const rp = await backend.newRp(member, { scenario: "Nine Seats" });
  await signInOn(context, member);
  await openPage(page, `/rp-chat-v2/index.html?rp=${rp}#/chat`);
  const composer = page.locator("#message-input");
  await composer.fill("I take the ninth seat.");
  // Signing in and out happens in this second tab, so the tab with the story has to react without
  // being touched.
  const other = await context.newPage();
  await openPage(other, "/home.html");

  await signOut(other);
  await expect(page.getByText("Sign in to continue.")).toBeVisible();
  await expect(composer).toBeHidden();
  // The title of a tab stays readable while its content is hidden, so it must not name the story
  // either.
  await expect(page).toHaveTitle("ZeduzuruRizi");
  await signIn(other, member);
  await expect(composer).toHaveValue("I take the ninth seat.");
  await expect(composer).toBeVisible();

  // Neither an open editor nor Escape hides the link to sign in.
  await page.locator("body").evaluate(() => {
    location.hash = "#/memories";
  });
  await page.getByRole("button", { name: "Add Memory" }).first().click();
  await page.getByLabel("Title", { exact: true }).fill("The ninth seat");
  await signOut(other);
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");
  // Starts listening before the click. Otherwise the new page could open before anybody waits for
  // it.
  const signInPage = page.waitForEvent("popup");
  await page.getByRole("link", { name: "Sign in" }).click();
  await (await signInPage).close();
  await signIn(other, member);
  await expect(page.getByLabel("Title", { exact: true })).toHaveValue("The ninth seat");

  await signOut(other);
  await signIn(other, next);
  await expect(page.getByText("Could not open this saved RP")).toBeVisible();
  expect(await page.locator("body").innerText()).not.toContain("Nine Seats");
  // Session storage lives as long as its tab, through reloads and changes of member, so text left
  // there would still be within the next member's reach.
  expect(await page.evaluate(() => JSON.stringify({ ...sessionStorage }))).not.toContain("ninth seat");

  // The tab's session storage goes with it. The text that the other tab shows at the end must have
  // been kept somewhere else.
  await page.close();
  await signOut(other);
  await signIn(other, member);
  await openPage(other, `/rp-chat-v2/index.html?rp=${rp}#/chat`);
  await expect(other.locator("#message-input")).toHaveValue("I take the ninth seat.");
});

test("a story that was opened before signing in appears once its member has signed in", async ({
  page,
  context,
  backend,
}) => {
  const member = await backend.newMember();
  const rp = await backend.newRp(member, { scenario: "Nine Seats" });
  await openPage(page, `/rp-chat-v2/index.html?rp=${rp}#/chat`);
  await expect(page.getByRole("alert")).toContainText("Sign in to continue.");
  const other = await context.newPage();
  await openPage(other, "/home.html");
  await signIn(other, member);
  await expect(page.locator("#message-input")).toBeVisible();
});

test("a page that the browser restores reloads if its member has signed out", async ({ page, backend, member }) => {
  await backend.newRp(member, { scenario: "Nine Seats" });
  await openPage(page, "/rps.html");
  // A pageshow event with `persisted` set is what a page receives when it returns from the
  // back/forward cache.
  const bringBack = () =>
    page.evaluate(() => void window.dispatchEvent(new PageTransitionEvent("pageshow", { persisted: true })));
  await expect(page.locator(".rp-row")).toHaveText(/Nine Seats/);
  // While the member is still signed in, coming back must leave the list as it is.
  await bringBack();
  await expect(page.locator(".rp-row")).toHaveText(/Nine Seats/);
  // Storage events go to other documents, not to the one that made the change. The page therefore
  // isn't told that the session is gone, and has to notice it when it is brought back.
  await page.evaluate(() => localStorage.removeItem("rerozora.auth.2"));
  await bringBack();
  await expect(page.getByText("Sign in to continue.")).toBeVisible();
  await expect(page.locator(".rp-row")).toHaveCount(0);
});

test("two members who are signed in for one tab each don't disturb each other", async ({ page, context, backend }) => {
  const other = await context.newPage();
  for (const [tab, scenario] of [
    [page, "Nine Seats"],
    [other, "The Honest Thieves"],
  ] as const) {
    const member = await backend.newMember();
    await backend.newRp(member, { scenario });
    await openPage(tab, "/auth.html");
    await signIn(tab, member, false);
    await openFully(tab, "/rps.html");
    await expect(tab.locator(".rp-row")).toHaveText([new RegExp(scenario)]);
    // A reload would wipe this mark from the window. Finding it in both tabs at the end shows that
    // neither sign-in made the other tab load again.
    await tab.evaluate(() => Object.assign(window, { isTheSame: true }));
  }
  await waitUntilDrawn(other);
  expect(await Promise.all([page, other].map((tab) => tab.evaluate(() => "isTheSame" in window)))).toEqual([
    true,
    true,
  ]);
  await expect(page.locator(".rp-row")).toHaveText([/Nine Seats/]);
});

test("a half-written persona leaves at sign-out, and comes back beside what was written as a visitor", async ({
  page,
  backend,
  member,
}) => {
  const next = await backend.newMember();
  const name = page.getByLabel("Name");
  await openPage(page, "/persona-create.html#simple/0");
  await name.fill("Aurel");
  await signOut(page);
  await expect(name).toHaveValue("");
  await expect(page.getByText("You’re signed out. Your draft is safe.")).toBeVisible();
  await signIn(page, next);
  await openPage(page, "/persona-create.html");
  await expect(page.getByRole("button", { name: "Simple Creation" })).toBeVisible();
  // The next member is offered nothing to resume, although Aurel was written in the same browser.
  await expect(page.locator(".creator-resume")).toHaveCount(0);
  await signOut(page);
  await openPage(page, "/persona-create.html#simple/0");
  await name.fill("Mira");
  await signIn(page, member);
  await expect(name).toHaveValue("Mira");
  await openPage(page, "/persona-create.html");
  // The list must hold exactly these two, Mira first: the visitor's persona joins the member's
  // older one and doesn't replace it.
  await expect(page.locator(".creator-resume > div")).toHaveText([/New persona: Mira/, /New persona: Aurel/]);
});

test("Back never shows a member what somebody else wrote, although browsers fill in fields again", async ({
  page,
  backend,
  member,
}) => {
  const next = await backend.newMember();
  // The browser asks before a half-written request is left.
  page.on("dialog", (question) => question.accept());
  const pages = [
    ["/rps.html", "Search your roleplays"],
    ["/persona-create.html#simple/0", "Short Description"],
    ["/persona-create.html#advanced/5", "Powers"],
    ["/scenario.html#create/simple", "Scenario description"],
    ["/rp-chat-v2/preview.html", "Your character’s action or dialogue"],
    ["/legal-center/index.html?request=complaint", "Reason and description"],
  ] as const;
  // All pages are visited in one tab, so that they line up in its history. The loop at the end
  // walks back through them.
  for (const [address, field] of pages) {
    await page.goto(address);
    await page.getByLabel(field).fill("She saw me on the pier.");
  }
  await page.goto("/home.html");
  await page.goBack();
  await expect(page.getByLabel("Reason and description")).toHaveValue("She saw me on the pier.");
  // The text is also copied into the mail link, so the link has to be right after going back, just
  // like the field.
  await expect(page.getByRole("link", { name: /^Contact by email/ })).toHaveAttribute("href", /pier/);

  await page.goForward();
  await waitUntilShown(page);
  expect(await page.evaluate(() => window.RerozoraBackend?.user()?.id)).toBe(member.id);
  await signOut(page);
  await signIn(page, next);
  await page.goBack({ waitUntil: "load" });
  await expect(page.getByLabel("Reason and description")).toHaveValue("");
  // Nobody else has written there in the meantime, so the member finds their own text.
  await page.goForward();
  await waitUntilShown(page);
  await signIn(page, member);
  await page.goBack({ waitUntil: "load" });
  await expect(page.getByLabel("Reason and description")).toHaveValue("She saw me on the pier.");
  await page.goForward();
  await waitUntilShown(page);
  await signIn(page, next);
  // `reverse` changes an array in place, so a copy is turned round. The page visited last is the
  // first one behind Home.
  for (const [, field] of [...pages].reverse()) {
    await page.goBack({ waitUntil: "load" });
    await expect(page.getByLabel(field)).toHaveValue("");
  }
});

test("text in a dialog and the content of a chosen file are gone when somebody else signs in", async ({
  page,
  context,
  backend,
}) => {
  const [member, next] = await Promise.all([backend.newMember(), backend.newMember()]);
  await signInOn(context, member);
  await openPage(page, "/drafts.html");
  await page.getByRole("button", { name: "New Draft" }).click();
  await page.getByRole("button", { name: "Character draft" }).click();
  await page.getByLabel("Character name").fill("Wren");
  const file = await context.newPage();
  await openPage(file, "/import-rp.html");
  // The file is made from memory, so the test needs none on disk.
  await file.locator("#import-file").setInputFiles({
    name: "Diary.txt",
    mimeType: "text/plain",
    buffer: Buffer.from("Nobody may read this."),
  });
  await file.getByRole("button", { name: "Preview import" }).click();
  await expect(file.getByText("Nobody may read this.")).toBeVisible();
  const report = await context.newPage();
  await openPage(report, "/rp-characters.html");
  await report.getByRole("button", { name: "Report character" }).first().click();
  await report.getByLabel("Tell us more").fill("She knows me.");
  const creator = await context.newPage();
  await openPage(creator, "/creators/scenario/identity.html");
  const tag = creator.getByPlaceholder("Add a tag…");
  await tag.fill("my sister");
  await creator.getByRole("button", { name: "My Drafts" }).click();

  // One sign-in has to clear all four tabs. It can reload the very tab that runs it and cut off
  // the answer, in which case it is asked for again.
  await askUntilAnswered(() => signIn(report, next));
  // A count of 0 asks that the dialog is gone from the document, and not merely closed with its
  // text still inside.
  await expect(page.locator("dialog")).toHaveCount(0);
  await expect(file.getByText("Nobody may read this.")).toBeHidden();
  await expect(report.locator("dialog")).toHaveCount(0);
  await expect(creator.locator("dialog")).toHaveCount(0);
  await expect(tag).toHaveValue("");
});

/**
 * The values that the random test writes and compares. A value is a row of lines that each begin
 * with their writer's id, which is how the test tells whose it is.
 */
const LIBRARY = ["rerozora-personas", "rerozora-draft", "rerozora-favorite-details"];

/** Adds a line to one value of the library, if the device has the library of the page's member. Returns the line. */
const write = (page: Page, key: string, step: number) =>
  page.evaluate(
    ([name, at]) => {
      const member = window.RerozoraBackend?.user()?.id;
      // Just after a sign-in the device can still have the library of somebody else. Nothing is
      // written then, and null tells the caller so.
      if (!member || localStorage.getItem("rerozora.account.owner") !== member) return null;
      const line = `${member} wrote this in step ${at}.`;
      // Adds to the value instead of replacing it, so that earlier lines can still be looked for
      // at the end.
      localStorage.setItem(name, (localStorage.getItem(name) ?? "") + line);
      return line;
    },
    [key, step] as const,
  );

/** The owner of a device's library, its values, and everything that the device stores. */
const readStorage = (page: Page) =>
  page.evaluate((keys) => {
    // A missing key gives an empty array, which flatMap leaves out.
    const values = keys.flatMap((key) => localStorage.getItem(key) ?? []);
    return {
      owner: localStorage.getItem("rerozora.account.owner") ?? "",
      values,
      all: JSON.stringify({ ...localStorage }),
    };
  }, LIBRARY);

/**
 * Asks the page again when a reload has interrupted the question. Newer data or another member can cause one at any
 * time.
 */
async function askUntilAnswered<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  for (;;) {
    try {
      // The `await` is needed: without it a failed answer would leave the function directly and
      // never reach the catch below.
      return await ask();
    } catch (failure) {
      // Playwright's error names the navigation when a page goes away during a question. Any other
      // failure is passed on, or a real fault would be repeated without end.
      if (!String(failure).includes("navigation")) throw failure;
    }
  }
}

test("whatever two members do on two devices, each keeps what they made and sees nobody else's", async ({
  browser,
  backend,
}) => {
  // The seed is fixed, so each run draws the same numbers, while the members' ids and the timing
  // of the pages can differ.
  const random = randomFrom(24);
  // The drawn number is below 1, so the index stays below the length: with 3 tabs, 0.7 gives 2.1
  // and so the last one. The list must not be empty.
  const oneOf = <Item>(items: readonly Item[]): Item => items[Math.floor(random() * items.length)] as Item;
  const members = await Promise.all([backend.newMember(), backend.newMember()]);
  const devices = await Promise.all([browser.newContext(), browser.newContext()]);
  // The first two tabs share a device and the third has one to itself. Below, tabs 0 and 2
  // therefore stand for the two devices.
  const tabs = await Promise.all([devices[0], devices[0], devices[1]].map((device) => device.newPage()));
  await Promise.all(tabs.map((tab) => openPage(tab, "/create.html")));
  const sync = (tab: Page) => tab.evaluate(() => window.RerozoraCloudSync?.sync());
  const written: string[] = [];

  const steps: Record<string, (tab: Page, step: number) => Promise<unknown>> = {
    async write(tab, step) {
      // A refused write is noted as an empty text, which is filtered out before the final
      // comparison.
      written.push((await write(tab, oneOf(LIBRARY), step)) ?? "");
    },
    sync,
    // Starts two syncs at the same time, in two tabs or twice in the same one.
    syncTwice: (tab) => Promise.all([sync(tab), sync(oneOf(tabs))]),
    enter: (tab) => signIn(tab, oneOf(members), random() < 0.7),
    leave: signOut,
    reload: (tab) => tab.reload(),
    comeBack: (tab) => tab.evaluate(() => void window.dispatchEvent(new Event("focus"))),
    // Prepares a failure for a sync call of one member. As "push" is listed twice among four, it
    // is drawn half of the time.
    fail: () =>
      backend.fault({
        call: `functions/zeduzururizi-account-sync/${oneOf(["push", "push", "pull", "remove"])}`,
        member: oneOf(members).id,
        drop: oneOf(["before", "after"]),
      }),
  };
  // The eight names in front add weight to the eight steps. Of 16 entries, "write" has 6, "sync"
  // 3, "enter" 2 and the others 1 each.
  const often = ["write", "write", "write", "write", "write", "sync", "sync", "enter", ...Object.keys(steps)];
  for (let step = 0; step < 60; step += 1) {
    const [tab, name] = [oneOf(tabs), oneOf(often)];
    // A reload can also interrupt a step. What the step has done until then still counts.
    await steps[name]?.(tab, step).catch(() => {});
    // A step in one tab can make others reload, so all of them have to settle before storage is
    // read.
    await Promise.all(tabs.map((each) => askUntilAnswered(() => waitUntilShown(each))));
    // Tabs of one device share localStorage, so one tab for each device is enough.
    for (const device of [tabs[0], tabs[2]]) {
      const { owner, values } = await askUntilAnswered(() => readStorage(device as Page));
      expect(
        values.filter((value) => !value.startsWith(owner)),
        `after step ${step}, ${name}`,
      ).toEqual([]);
    }
  }

  const copies = await backend.sql<{ user_id: string; value: string }>("select user_id, value from device_copies");
  // Looks for copies that are kept for one member but begin with the id of the other.
  const ofOthers = copies.filter(({ user_id, value }) =>
    members.some(({ id }) => id !== user_id && value.startsWith(id)),
  );
  expect(ofOthers).toEqual([]);
  const held = await Promise.all([tabs[0], tabs[2]].map((tab) => askUntilAnswered(() => readStorage(tab as Page))));
  // A line may have ended up on the server or on either device, so all three are searched as one
  // text. The lines contain no quotes, so JSON leaves them unchanged.
  const everything = JSON.stringify(copies) + held.map(({ all }) => all).join();
  // With nothing written, the next check would pass without proving anything. At least six lines
  // are asked for.
  expect(written.filter(Boolean).length).toBeGreaterThan(5);
  expect(written.filter((line) => !everything.includes(line))).toEqual([]);
  await Promise.all(devices.map((device) => device.close()));
});

function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    // Math.imul keeps the lower 32 bits of the product, and `>>> 0` makes the sum an unsigned
    // number, so `state` stays below 2 ** 32.
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    // The result is at least 0 and below 1. Seed 24 leads to state 1,053,852,823 and so to about
    // 0.245, which picks the first of the three tabs.
    return state / 2 ** 32;
  };
}
