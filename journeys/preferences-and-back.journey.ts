/*
 * Drives pages in a real browser to check that a preference set in the settings shows on other
 * pages and in other tabs, and that the ways of going back end at the expected address. The
 * preference tests judge by data attributes and computed styles, not just by the controls that
 * were pressed. The navigation tests first build up a history, then leave by a button or a swipe
 * and compare the address. The last test makes a context of its own, because it needs a touch
 * screen.
 */
import type { Page } from "@playwright/test";
import { expect, openPage, test, waitUntilShown } from "./fixtures";

const look = (page: Page) => page.evaluate(() => ({ ...document.documentElement.dataset }));

test("Compact Mode and the light theme are kept, and Home shows them from the start", async ({
  page,
  member: _signedIn,
}) => {
  await openPage(page, "/home.html");
  // Kept only for comparison: the test ends by asking for a different value, so it depends on no
  // exact size.
  const roomy = await page.evaluate(() => getComputedStyle(document.documentElement).getPropertyValue("--space-4"));
  await openPage(page, "/settings.html");
  await page.getByRole("link", { name: "Preferences" }).click();
  await page.getByRole("link", { name: "Appearance" }).click();
  await page.getByRole("switch", { name: "Compact Mode" }).press("Space");
  await expect(page.getByText("Preferences saved on this device.")).toBeVisible();
  await page.getByRole("button", { name: "Light" }).click();
  // An init script runs in documents loaded after this call, before their own scripts. The
  // observer is therefore in place on Home from the start.
  await page.addInitScript(() => {
    // Notes how the page looks at the moment when it is first shown.
    new MutationObserver((_, observer) => {
      if (document.documentElement.classList.contains("sor-starting") || !document.body) return;
      observer.disconnect();
      // The dataset is live, so it is copied. Otherwise an attribute set later would slip into the
      // record.
      Object.assign(window, { atFirstSight: { ...document.documentElement.dataset } });
    }).observe(document, { subtree: true, attributes: true });
  });
  await page.getByRole("link", { name: "Home", exact: true }).click();
  await page.waitForURL(/home\.html/);
  await waitUntilShown(page);
  expect(await page.evaluate(() => Reflect.get(window, "atFirstSight"))).toMatchObject({
    appCompact: "on",
    appTheme: "light",
  });
  expect(await page.evaluate(() => getComputedStyle(document.documentElement).getPropertyValue("--space-4"))).not.toBe(
    roomy,
  );
});

test("a preference that is changed in one tab applies in the others", async ({ page, context }) => {
  const other = await context.newPage();
  await openPage(other, "/create.html");
  const sameSettings = await context.newPage();
  // Both tabs are loaded before the switch is pressed, so the change has to reach them while they
  // are running.
  for (const each of [sameSettings, page]) await openPage(each, "/settings.html?view=accessibility");
  await page.getByRole("switch", { name: "Reduce Motion" }).press("Space");
  await expect(sameSettings.getByRole("switch", { name: "Reduce Motion" })).toBeChecked();
  await expect.poll(() => look(other)).toMatchObject({ appMotion: "reduced" });
  const moving = await other.evaluate(
    () =>
      Array.from(document.querySelectorAll("*")).filter((each) => getComputedStyle(each).transitionDuration !== "0s")
        .length,
  );
  expect(moving).toBe(0);
});

test("leaving an RP after many screens leads back to the page it was entered from", async ({
  page,
  backend,
  member,
}) => {
  const rp = await backend.newRp(member);
  await openPage(page, "/library.html?kind=scenario");
  await page.evaluate((id) => location.assign(`rp-chat-v2/index.html?rp=${id}#/chat`), rp);
  const leave = page.getByRole("button", { name: "Leave RP" });
  await expect(leave).toBeVisible();
  for (let visit = 0; visit < 3; visit += 1) {
    await page.getByRole("button", { name: "Open RP Control Centre" }).click();
    await page.getByRole("button", { name: "Return to RP" }).click();
  }
  // Three visits make six screen changes, yet the depth within the RP must be 0 again.
  expect(await page.evaluate(() => history.state)).toMatchObject({ rerozoraAppDepth: 1, rerozoraRpDepth: 0 });
  await leave.click();
  await expect(page).toHaveURL(/library\.html\?kind=scenario$/);
});

test("Back in a creator's step leads to the step before, however the member came to it", async ({ page }) => {
  await openPage(page, "/create.html");
  await page.evaluate(() => location.assign("persona-create.html#advanced/0"));
  await page.waitForURL(/#advanced\/0$/);
  await waitUntilShown(page);
  await page.getByRole("button", { name: "Go back" }).click();
  await expect(page.getByRole("button", { name: /^Simple Creation/ })).toBeVisible();
  await expect(page).toHaveURL(/persona-create\.html/);
});

test("a swipe from the left edge goes back once", async ({ browser, baseURL }) => {
  const context = await browser.newContext({
    baseURL,
    hasTouch: true,
    isMobile: true,
    viewport: { width: 390, height: 844 },
  });
  const page = await context.newPage();
  await openPage(page, "/create.html");
  await openPage(page, "/settings.html?view=about");
  // Playwright's touchscreen only taps, so the drag goes through Chromium's DevTools protocol.
  const finger = await context.newCDPSession(page);
  const touch = (type: "touchStart" | "touchMove" | "touchEnd", x = 0) =>
    finger.send("Input.dispatchTouchEvent", { type, touchPoints: type === "touchEnd" ? [] : [{ x, y: 150 }] });
  await touch("touchStart", 6);
  // Ten moves of 20 pixels lead from the edge at 6 to 200, past the middle of the 390 pixel
  // screen.
  for (let x = 20; x <= 200; x += 20) await touch("touchMove", x);
  await touch("touchEnd");
  // A second step back would leave create.html, and the address would not match.
  await expect(page).toHaveURL(/create\.html$/);
  await context.close();
});
